import { renewAppFiles } from './appFiles'
import { openUrl, restart } from './device'
import { facility } from './facility'

export interface AppPackage {
  /** The version of the app's own files, which can be newer than the installed package. */
  resourceVersion(): string
  /** Fetches a full package and hands it to the phone to install. */
  installPackage(address: string, onProgress: (part: number) => void): Promise<void>
  /** Puts newer files in the place of the app's own. The app has to be started again afterwards. */
  installResources(address: string): Promise<void>
}

/** A browser has no packages: starting again is all there is to an update, once the newest files are there. */
export const {
  resourceVersion,
  installPackage,
  installResources,
  provide: provideAppPackage,
} = facility<AppPackage>({
  resourceVersion: () => __APP_VERSION__,
  installPackage: async (address) => {
    if (!openUrl(address)) restart()
  },
  installResources: renewAppFiles,
})
