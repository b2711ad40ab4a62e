/*
 * Installs and builds the app before measuring it in Chromium.
 */
import { build, install, needChromium, run, root } from './prepare.mjs'

install()
build()
process.env.CHROMIUM = needChromium()
run(process.execPath, ['--import', 'tsx', `${root}/scripts/measure.ts`])
