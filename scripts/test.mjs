import { install, needChromium, runTool } from './prepare.mjs'

install()
process.env.CHROMIUM = needChromium()
runTool('vitest', ['run'])
// These build the app first.
runTool('vitest', ['run', '--config', 'tests/vitest.config.ts'])
