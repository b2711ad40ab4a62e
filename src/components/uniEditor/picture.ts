/*
 * Gives the editor's image node a frame drawn by Vue. Each view holds its current node and whether
 * it is selected, redraws when either changes, and sends resizing and removal back as editor
 * commands.
 */
import Image from '@tiptap/extension-image'
import { h, render } from 'vue'
import PictureFrame from './PictureFrame.vue'

/** A picture of the text. The library's own resizing hears no fingers and knows no percentages. */
export const Picture = Image.extend({
  addNodeView() {
    return ({ node, editor, getPos }) => {
      const dom = document.createElement('div')
      let current = node
      let selected = false

      // The position is asked for with each command, because edits earlier in the text move the
      // picture. Selecting it first makes the command that follows act on this picture.
      const selection = () => editor.chain().setNodeSelection(getPos() ?? 0)
      const draw = () => {
        const { src, alt, width } = current.attrs as { src: string; alt?: string; width?: string }
        const frame = h(PictureFrame, {
          src,
          alt,
          width,
          selected: selected && editor.isEditable,
          resize: (share) => void selection().updateAttributes('image', { width: share, height: null }).run(),
          remove: () => void selection().deleteSelection().run(),
        })
        render(frame, dom)
      }
      const select = (now: boolean) => {
        selected = now
        draw()
      }
      draw()

      return {
        dom,
        update(next) {
          // False makes the editor build another view; otherwise this one stays and takes the new
          // attributes.
          if (next.type !== current.type) return false
          current = next
          draw()
          return true
        },
        selectNode: () => select(true),
        deselectNode: () => select(false),
        // The picture's own buttons and handle are no taps on the text.
        stopEvent: ({ target }) => !!(target as Element).closest?.('[role=toolbar], .handle'),
        // What Vue changes inside `dom` would otherwise be read as edits of the text.
        ignoreMutation: () => true,
        destroy: () => render(null, dom),
      }
    }
  },
})
