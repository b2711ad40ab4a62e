/** A task that was just submitted waits for the platform: its merchant, who comes back, would look for it in vain. */
let isSubmitted = false
export const noteSubmitted = () => void (isSubmitted = true)
export function takeSubmitted() {
  const was = isSubmitted
  isSubmitted = false
  return was
}
