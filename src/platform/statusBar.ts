import { facility } from './facility'

export interface StatusBar {
  setStatusBarText(colour: 'dark' | 'light'): void
}

/** A browser picks the text by the colour of the bar: the app's own colour takes a light text. */
const themeColour = () => document.querySelector<HTMLMetaElement>('meta[name=theme-color]')
const own = globalThis.document && themeColour()?.content

const browser: StatusBar = {
  setStatusBarText(colour) {
    const meta = themeColour()
    if (meta) meta.content = colour === 'dark' ? '#ffffff' : (own ?? '')
  },
}

export const { setStatusBarText, provide: provideStatusBar } = facility(browser)
