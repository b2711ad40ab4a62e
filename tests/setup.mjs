import { build, needChromium } from '../scripts/prepare.mjs'

/** One journey run alone meets today's code, as all of them do. */
export function setup() {
  process.env.CHROMIUM = needChromium()
  build()
}
