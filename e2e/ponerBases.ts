/*
 * Copies the databases of a data folder into the origin private file system of a browser. The Node
 * side serves them over HTTP on the loopback address and hands `poner` to `evaluar` as source
 * text; in the page, that function fetches each one and writes it behind its header.
 */
import fs from 'node:fs'
import http from 'node:http'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import { empacarFicha, INICIO } from '#platform/browser/sqlite/disco'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'

interface Puesta {
  url: string
  /** In Base64. */
  ficha: string
}

/** Runs in a page of the program's origin that isn't the program. */
async function poner(puestas: Puesta[], inicio: number) {
  // Since this function travels as text, it can use its parameters and what the browser has, but
  // no import of this module.
  const raiz = await navigator.storage.getDirectory()
  const carpeta = await raiz.getDirectoryHandle('bases', { create: true })
  for (const [i, { url, ficha }] of puestas.entries()) {
    const archivo = await carpeta.getFileHandle(String(i + 1), { create: true })
    const escritura = await archivo.createWritable()
    await escritura.write(Uint8Array.from(atob(ficha), letra => letra.charCodeAt(0)))
    // The database begins at `inicio`, whatever the header's length. `pipeTo` closes the stream
    // when it ends, and the file gets its contents only then.
    await escritura.seek(inicio)
    await (await fetch(url)).body!.pipeTo(escritura)
  }
}

/** Puts the databases of a data folder into a browser that has never opened the program. */
export async function ponerBases(carpeta: string, evaluar: (guion: string) => Promise<unknown>) {
  const { bases } = carpetasDeDatos(carpeta)
  const servidor = http.createServer(({ url }, respuesta) => {
    // The page has another origin than this server, so `fetch` would be refused without the
    // header.
    respuesta.writeHead(200, { 'access-control-allow-origin': '*' })
    fs.createReadStream(path.join(bases, path.basename(url!))).pipe(respuesta)
  })
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo))
  const { port } = servidor.address() as AddressInfo
  const puestas = fs
    .readdirSync(bases)
    .filter(nombre => nombre.endsWith('.db'))
    .map((nombre, i): Puesta => {
      const ficha = empacarFicha({ vuelta: i + 1, ruta: `bases/${nombre}`, modificado: Date.now() })
      return { url: `http://127.0.0.1:${port}/${nombre}`, ficha: Buffer.from(ficha).toString('base64') }
    })
  await evaluar(`(${poner})(${JSON.stringify(puestas)}, ${INICIO})`)
  // A connection that is kept alive would hold up the closing.
  servidor.closeAllConnections()
  servidor.close()
}
