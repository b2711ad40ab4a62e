/// <reference types="vite/client" />

declare const __APP_VERSION__: string

declare module 'virtual:pages' {
  import type { Component } from 'vue'
  // Each entry is a loader, so a page's component is there only once its promise resolves.
  type Pages = Record<string, () => Promise<{ default: Component }>>
  export const pages: Pages
  export const otherPages: () => Promise<Pages>
}
