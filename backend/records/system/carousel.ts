import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'

/** The pictures that take turns in one place of the app. */
const pictures = new Map<string, [title: string, picture: string][]>([
  ['home_page', [['找到适合自己的工作', '/static/homeIndex/banner.png']]],
])

endpoint('POST /homepage/carouselChart', { for: 'everybody' }, (_caller, sent) =>
  (pictures.get(text(sent.position)) ?? []).map(([title, picture], at) => ({ id: `${at + 1}`, title, picture })),
)
