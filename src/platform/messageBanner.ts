import { placeAbove } from './overlay'
import BannerCard from './overlays/BannerCard.vue'

export interface BannerItem {
  title: string
  content: string
}

/** "click": the user tapped it. "move": it was pushed away upwards. */
export type BannerCallback<Item> = (event: { type: 'click' | 'move'; result: Item }) => void

export interface NativeMessageBanner {
  getStatus(): 'active' | 'close'
  /** At once. */
  hide(): void
  /** Sliding away. */
  animationHide(): void
}

const slide = 300

/** A card that slides down from above the screen and goes by itself. Each is shown once. */
export function showNativeMessage<Item extends BannerItem>(
  item: Item,
  callback?: BannerCallback<Item>,
  duration = 3000,
): NativeMessageBanner {
  const card = placeAbove(BannerCard)
  let status: 'active' | 'leaving' | 'close' = 'active'

  const draw = () =>
    card.draw({
      title: item.title,
      content: item.content,
      leaving: status === 'leaving',
      onTap: () => answer('click'),
      onPush: () => answer('move'),
    })
  const hide = () => {
    clearTimeout(timer)
    status = 'close'
    card.remove()
  }
  const animationHide = () => {
    if (status !== 'active') return
    clearTimeout(timer)
    status = 'leaving'
    draw()
    timer = setTimeout(hide, slide)
  }
  const answer = (type: 'click' | 'move') => {
    if (status !== 'active') return
    callback?.({ type, result: item })
    animationHide()
  }

  let timer = setTimeout(animationHide, duration)
  draw()
  return { getStatus: () => (status === 'close' ? 'close' : 'active'), hide, animationHide }
}
