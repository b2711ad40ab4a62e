import { importAll } from '../core/importAll'

/** Every record of the back end. A module is answered for as soon as its file lies below this folder. */
await importAll(import.meta.dirname)
