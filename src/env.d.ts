/// <reference types="vite/client" />

declare const __APP_VERSION__: string

declare module 'virtual:pages' {
  import type { Component } from 'vue'
  export const pages: Record<string, () => Promise<{ default: Component }>>
}
