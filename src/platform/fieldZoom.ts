import { readAgent } from './agent'

/**
 * iPhones enlarge the page around a field whose letters are under 16px, and leave it so. A largest scale keeps them
 * from that, and two fingers enlarge the page there all the same; on other phones they no longer would.
 */
export function keepScaleInFields() {
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport && readAgent(navigator.userAgent).platform === 'ios') viewport.content += ', maximum-scale=1'
}
