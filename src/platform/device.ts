import * as browser from './deviceInBrowser'
import { facility } from './facility'
import type { OutsideApp } from './outsideApps'

export interface SystemInfo {
  /** "web" is a browser on something that is no phone. */
  platform: 'ios' | 'android' | 'web'
  /** Version of the phone's system, such as "17.4". */
  system: string
  brand: string
  model: string
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
  /** What the screen's edges take away, in px. */
  safeArea: { top: number; bottom: number }
}

export type NetworkType = 'none' | 'wifi' | 'cellular' | 'unknown'

export interface Device {
  systemInfo(): SystemInfo
  /** The same for as long as the app is installed, whoever signs in or out. */
  deviceId(): string
  appVersion(): string
  setClipboard(text: string): Promise<void>
  getClipboard(): Promise<string>
  /** Leaves the app for a web page, a call, a mail or another app. False: this address may not be opened. */
  openUrl(address: string): boolean
  /** The same, and tells whether the user went or turned back on the way; nothing for what may not be opened. */
  leaveTo(address: string): Promise<boolean | undefined>
  makePhoneCall(number: string): boolean
  isAppInstalled(app: OutsideApp): boolean
  networkType(): NetworkType
  onNetworkChange(listener: (network: { isConnected: boolean; networkType: NetworkType }) => void): () => void
  /** In px, 0 when the keyboard goes away. */
  onKeyboardHeight(listener: (height: number) => void): () => void
  vibrate(): void
  restart(): void
  exit(): void
  lockPortrait(): void
  /** As long as somebody watches, the screen doesn't go dark. */
  keepScreenOn(on: boolean): void
}

export const {
  systemInfo,
  deviceId,
  appVersion,
  setClipboard,
  getClipboard,
  openUrl,
  leaveTo,
  makePhoneCall,
  isAppInstalled,
  networkType,
  onNetworkChange,
  onKeyboardHeight,
  vibrate,
  restart,
  exit,
  lockPortrait,
  keepScreenOn,
  provide: provideDevice,
} = facility<Device>(browser)
