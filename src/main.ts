/*
 * Starts the app: olderPhones is imported first to run ahead of the other modules, and globals are
 * installed before App is mounted.
 */
import './platform/olderPhones'
import { createApp } from 'vue'
import App from './shell/App.vue'
import { installGlobals } from './shell/globals'
import { launch } from './shell/launch'
import './styles/base.css'
import './styles/classes.css'

const app = createApp(App)
installGlobals(app)
launch()
app.mount('#app')
