import { keepUp } from './keepUp.mjs'
import { build, install, root } from './prepare.mjs'

install()
build()
keepUp(['--import', 'tsx', 'backend/main.ts'], { cwd: root })
