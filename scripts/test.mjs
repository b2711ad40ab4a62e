import { build, install, needChromium, runTool } from './prepare.mjs'

install()
process.env.CHROMIUM = needChromium()
runTool('vitest', 'run')
build()
runTool('vitest', 'run', '--config', 'tests/vitest.config.ts')
