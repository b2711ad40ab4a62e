import { emit, on } from '@/platform/events'

declare module '@/platform/events' {
  interface AppEvents {
    /** Every sound falls silent: another one begins, or its player has gone out of sight. */
    stop: void
  }
}

export const stopSounds = () => emit('stop', undefined)
export const onStop = (handler: () => void) => on('stop', handler)
