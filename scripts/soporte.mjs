// For whoever answers shops that forgot their PIN.
//   node scripts/soporte.mjs llaves                    a new pair: the public one goes into the file .env, the other to a safe place
//   LLAVE_PRIVADA=… node scripts/soporte.mjs ABCD-…    the unlock code for the code that a shop has sent
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'

const CONTEXTO = 'tiendora-recuperar-pin-v1:'
const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

function enBase32(bytes) {
  const bits = Array.from(bytes, byte => byte.toString(2).padStart(8, '0')).join('')
  return bits.replace(/.{1,5}/g, grupo => ALFABETO[Number.parseInt(grupo.padEnd(5, '0'), 2)])
}

const [orden = ''] = process.argv.slice(2)
if (orden === 'llaves') {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  const publica = publicKey.export({ format: 'der', type: 'spki' }).subarray(-32).toString('base64')
  console.log(`VITE_LLAVE_SOPORTE=${publica}`)
  console.log(`LLAVE_PRIVADA=${privateKey.export({ format: 'der', type: 'pkcs8' }).toString('base64')}`)
} else {
  const solicitud = orden.replace(/[\s-]/g, '').toUpperCase()
  if (!/^[A-Z2-7]{16}$/.test(solicitud) || !process.env.LLAVE_PRIVADA) {
    console.error('Uso: LLAVE_PRIVADA=… node scripts/soporte.mjs CÓDIGO-DE-LA-TIENDA, o "llaves"')
    process.exit(1)
  }
  const key = Buffer.from(process.env.LLAVE_PRIVADA, 'base64')
  const firma = sign(
    null,
    Buffer.from(CONTEXTO + solicitud),
    createPrivateKey({ key, format: 'der', type: 'pkcs8' }),
  )
  console.log(enBase32(firma).replace(/(.{4})(?=.)/g, '$1-'))
}
