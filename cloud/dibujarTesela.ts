import { crc32, deflateSync } from 'node:zlib'

const LADO = 256
const PUNTO = 5
const [SUELO, CALLE, BORDE, LETRA] = [0, 1, 2, 3]
const COLORES = Buffer.from('e9eef0ffffffa9bcc64b6472', 'hex')
/** Five rows of three dots each, as an octal digit. */
const SIGNOS: Record<string, string> = {
  0: '75557',
  1: '26227',
  2: '71747',
  3: '71717',
  4: '55711',
  5: '74717',
  6: '74757',
  7: '71122',
  8: '75757',
  9: '75717',
  '/': '11244',
}

const entero = (numero: number) => {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(numero)
  return bytes
}

function bloque(nombre: string, datos: Buffer) {
  const cuerpo = Buffer.concat([Buffer.from(nombre), datos])
  return Buffer.concat([entero(datos.length), cuerpo, entero(crc32(cuerpo))])
}

/** One square of a map without a country: white streets, and its own numbers. */
export function dibujarTesela(z: number, x: number, y: number): Buffer {
  // Each row begins with the number of its filter: none.
  const puntos = Buffer.alloc(LADO * (LADO + 1), SUELO)
  const pintar = (izquierda: number, arriba: number, ancho: number, alto: number, color: number) => {
    for (let fila = arriba; fila < arriba + alto; fila++) {
      const inicio = fila * (LADO + 1) + 1 + izquierda
      puntos.fill(color, inicio, inicio + ancho)
    }
  }
  for (const calle of [60, 188]) {
    pintar(calle, 0, 8, LADO, CALLE)
    pintar(0, calle, LADO, 8, CALLE)
  }
  pintar(0, 0, LADO, 1, BORDE)
  pintar(0, 0, 1, LADO, BORDE)
  const texto = `${z}/${x}/${y}`
  const izquierda = Math.max(4, (LADO - texto.length * 4 * PUNTO) >> 1)
  for (const [lugar, signo] of [...texto].entries())
    for (const [fila, trazo] of [...SIGNOS[signo]!].entries())
      for (let columna = 0; columna < 3; columna++)
        if (Number(trazo) & (4 >> columna))
          pintar(izquierda + (lugar * 4 + columna) * PUNTO, 115 + fila * PUNTO, PUNTO, PUNTO, LETRA)
  for (let fila = 0; fila < LADO; fila++) puntos[fila * (LADO + 1)] = 0
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    // Eight bits a dot, each the number of a colour.
    bloque('IHDR', Buffer.concat([entero(LADO), entero(LADO), Buffer.from([8, 3, 0, 0, 0])])),
    bloque('PLTE', COLORES),
    bloque('IDAT', deflateSync(puntos)),
    bloque('IEND', Buffer.alloc(0)),
  ])
}
