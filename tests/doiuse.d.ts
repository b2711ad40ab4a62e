declare module 'doiuse' {
  import type { AcceptedPlugin, Node } from 'postcss'

  /** Tells each use of something that one of the browsers lacks. */
  export default function doiuse(options: {
    browsers: string[]
    onFeatureUsage: (use: { feature: string; usage: Node }) => void
  }): AcceptedPlugin
}
