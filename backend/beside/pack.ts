/*
 * Compresses a whole file in memory, by the encoding's name. Gzip is set to its highest level;
 * Brotli's default quality already is the highest.
 */
import { readFile } from 'node:fs/promises'
import { brotliCompressSync, constants, gzipSync } from 'node:zlib'

const packers = {
  br: (text: Buffer) => brotliCompressSync(text, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: text.length } }),
  gzip: (text: Buffer) => gzipSync(text, { level: 9 }),
}

/** A file as small as it gets. */
export const pack = async (path: string, encoding: keyof typeof packers) => packers[encoding](await readFile(path))
