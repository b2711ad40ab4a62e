export { openMedia, previewFile, type MediaOptions, type PreviewFile } from './openMedia'
export { default as previewImage } from './PreviewImage.vue'
