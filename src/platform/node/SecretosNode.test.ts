/*
 * Saves a secret, damages one of its two files in several ways and checks that it can still be
 * read.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { SecretosNode } from './SecretosNode'

let carpeta: string
let secretos: SecretosNode
beforeEach(async () => {
  // The inner folder doesn't exist yet, so saving has to create it, and the copy's folder lands
  // beside it.
  carpeta = path.join(fs.mkdtempSync(path.join(os.tmpdir(), 'secretos-')), 'secretos')
  secretos = new SecretosNode(carpeta)
  await secretos.guardar('llave', 'abcdefgh')
})

/**
 * The file is named by a hash, so the test takes the first entry it finds.
 */
const archivo = (lugar: string) => path.join(lugar, fs.readdirSync(lugar)[0]!)

const DANOS: Record<string, (ruta: string) => void> = {
  'is gone': ruta => fs.rmSync(ruta),
  'holds zeros': ruta => fs.writeFileSync(ruta, '\0'.repeat(8)),
  'is cut to half': ruta => fs.truncateSync(ruta, Math.trunc(fs.statSync(ruta).size / 2)),
  'holds something else': ruta => fs.writeFileSync(ruta, 'hgfedcba'),
  'is a folder': ruta => {
    fs.rmSync(ruta)
    fs.mkdirSync(ruta)
  },
}

test.each(Object.entries(DANOS))('a secret whose file %s is read from the other one', async (_, danar) => {
  // Saving again repairs the damaged file before the other one is harmed.
  for (const lugar of [carpeta, `${carpeta}-copia`]) {
    danar(archivo(lugar))
    expect(await secretos.leer('llave')).toBe('abcdefgh')
    await secretos.guardar('llave', 'abcdefgh')
  }
})
