/*
 * Measures each character as 10 px, so an emoji must be cut whole.
 */
import { expect, it } from 'vitest'
import { cutText } from './draw'

it.each([
  ['短名字', 40, '短名字'],
  ['一个很长的名字', 50, '一个很长…'],
  ['表情😀😀😀', 40, '表情😀…'],
  ['放不下', 5, '…'],
])('%s on %i px', (text, most, shown) => expect(cutText(text, most, (part) => [...part].length * 10)).toBe(shown))
