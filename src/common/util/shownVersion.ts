import { resourceVersion } from '@/platform/appPackage'
import { appVersion } from '@/platform/device'
import { compareVersions } from './version'

/** The version that the user has: resources can be newer than the app that they were installed into. */
export const shownVersion = () =>
  compareVersions(resourceVersion(), appVersion()) > 0 ? resourceVersion() : appVersion()
