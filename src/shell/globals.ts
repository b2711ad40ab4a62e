/*
 * Gathers the services, the older names from `forOtherBuilds` and two dialog functions in one
 * object, which `installGlobals` copies onto the app's global properties. The type of that object
 * also extends Vue's own interfaces, so templates are checked against what is really there. The
 * same call names the mini programs and registers two components.
 */
import type { App } from 'vue'
import CustomModal from '@/components/CustomModal.vue'
import NoDataYet from '@/components/NoDataYet.vue'
import { systemInfo } from '@/platform/device'
import { miniProgramNames } from '@/platform/share'
import * as services from '@/services'
import type { TopModalOptions } from '@/platform/topModal'
import { forOtherBuilds } from './otherBuilds'

/**
 * Loaded at the first call. Later calls get the same module, which `$hide` needs to find the
 * dialog that `$showTopModal` opened.
 */
const topModal = () => import('@/platform/topModal')

/**
 * Built once, when this module loads, so `$statusBarHeight` keeps the value of that moment. A name
 * in `forOtherBuilds` replaces an equal one above it.
 */
const properties = {
  $statusBarHeight: systemInfo().statusBarHeight,
  $Router: services.$Router,
  $Route: services.$Route,
  $message: services.$message,
  $utils: services.$utils,
  $cache: services.$cache,
  $config: services.$config,
  $cal: services.$cal,
  $http: services.$http,
  ...forOtherBuilds,
  /** A dialog above everything, native video players included. */
  $showTopModal: async (options: TopModalOptions) => (await topModal()).showTopModal(options),
  /** Closes the dialog that was opened last. */
  $hide: async () => (await topModal()).hide(),
}

type Properties = typeof properties

declare module 'vue' {
  interface ComponentCustomProperties extends Properties {}
  interface GlobalComponents {
    customModal: typeof CustomModal
    NoDataYet: typeof NoDataYet
  }
}

/** Puts the services on every template, and the two components that every page may use. */
export function installGlobals(app: App) {
  Object.assign(app.config.globalProperties, properties)
  const { miniProgramId, miniProgramName, goodsShopMiniProgramId, goodsShopName } = services.$config
  // Keyed by id, so the names can be looked up by the program that is to be opened.
  Object.assign(miniProgramNames, { [miniProgramId]: miniProgramName, [goodsShopMiniProgramId]: goodsShopName })
  app.component('customModal', CustomModal).component('NoDataYet', NoDataYet)
}
