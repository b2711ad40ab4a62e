import { build, install, run } from './prepare.mjs'

install()
build()
run(process.execPath, ['--import', 'tsx', 'backend/main.ts'])
