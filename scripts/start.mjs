/*
 * Installs packages first, because the build runs Vite out of node_modules.
 */
import { endWithNpm } from './endWithNpm.mjs'
import { keepUp } from './keepUp.mjs'
import { build, install, root } from './prepare.mjs'

install()
build()
endWithNpm()
keepUp(['--import', 'tsx', 'backend/main.ts'], { cwd: root })
