import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Schema } from 'ts-json-schema-generator'

const root = join(import.meta.dirname, '../..')
const cache = join(root, '.cache')
const kept = join(cache, 'answers.json')

/** The files of the contract, each with its text. */
const files = () =>
  readdirSync(join(root, 'contract'), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .sort()
    .map((file) => ({
      module: `../contract/${file.slice(0, -3)}`,
      text: readFileSync(join(root, 'contract', file), 'utf8'),
    }))

/** The rows of a generic table stand among the endpoints under this name. */
export const rowsOf = (code: string) => `rows ${code}`

/**
 * The generator sees one declaration of an interface only, so it gets all that the subjects add as one. Any row of a
 * generic table may tell when it was made.
 */
function answersType(contract: ReturnType<typeof files>) {
  const parts = contract.flatMap(({ module, text }) =>
    [...text.matchAll(/^ *interface Api extends (\w+)/gm)].map(([, name]) => ({ name, module })),
  )
  const tables = contract.flatMap(({ module, text }) =>
    [...text.matchAll(/^ *interface TableRecords \{\n(.*?)^ *\}/gms)].flatMap(([, body = '']) =>
      [...body.matchAll(/^ *(\w+): (.+)$/gm)].map(([, code = '', row]) => ({ code, row, module })),
    ),
  )
  return `${parts.map(({ name, module }) => `import type { ${name} } from '${module}'`).join('\n')}
    ${tables.map(({ code, row, module }) => `import type { ${row} as ${code} } from '${module}'`).join('\n')}
    interface Api extends ${parts.map(({ name }) => name).join(', ')} {
      ${tables.map(({ code }) => `'${rowsOf(code)}': { answer: ${code} & { create_time?: string } }`).join('\n')}
    }
    export type Answers = { [Name in keyof Api]: Api[Name]['answer'] }`
}

async function generate(contract: ReturnType<typeof files>) {
  const path = join(cache, `answers-${process.pid}.ts`)
  writeFileSync(path, answersType(contract))
  const { createGenerator } = await import('ts-json-schema-generator')
  const settings = { topRef: false, expose: 'none', jsDoc: 'none', skipTypeCheck: true } as const
  try {
    return createGenerator({ path, tsconfig: join(root, 'tsconfig.json'), type: 'Answers', ...settings }).createSchema()
  } finally {
    rmSync(path)
  }
}

/**
 * What each endpoint answers, as a JSON schema with the endpoints' names as its properties. It is made anew when the
 * contract has changed.
 */
export async function contractSchema(): Promise<Schema> {
  const contract = files()
  const digest = createHash('sha256')
    .update(JSON.stringify([contract, readFileSync(import.meta.filename, 'utf8')]))
    .digest('hex')
  try {
    const found = JSON.parse(readFileSync(kept, 'utf8'))
    if (found.digest === digest) return found.schema
  } catch {
    // None has been made yet.
  }
  mkdirSync(cache, { recursive: true })
  const schema = await generate(contract)
  const fresh = `${kept}-${process.pid}`
  writeFileSync(fresh, JSON.stringify({ digest, schema }))
  renameSync(fresh, kept)
  return schema
}

/** Made once before the tests run, and not by each of them. */
export async function setup() {
  await contractSchema()
}
