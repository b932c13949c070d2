import { createElement } from 'react'
import { abrirDialogo, mostrarModalPantallaCompleta } from '../dialogs/abrirDialogo'
import { vistaPerezosa } from '../vistaPerezosa'
import { leeConLaser } from './laser'
import { vibrarAlEscanear } from './vibrarAlEscanear'

const VistaEscanerCamara = vistaPerezosa(
  async () => (await import('./VistaEscanerCamara')).VistaEscanerCamara,
)
const DialogoLaser = vistaPerezosa(async () => (await import('./DialogoLaser')).DialogoLaser)

/** In place of a code: the user would rather use the camera. */
export const USAR_CAMARA = Symbol('camera')

const conCamara = (titulo: string, alLeer?: (codigo: string) => unknown) =>
  mostrarModalPantallaCompleta<string>(
    titulo,
    cerrar => createElement(VistaEscanerCamara, { cerrar, alLeer }),
    { icono: 'qr_code_scanner' },
  )

/** Hands over one code after the other, until the user has closed the camera. */
export async function escanearVarios(
  titulo = 'Escanear códigos',
  alLeer: (codigo: string) => unknown,
): Promise<void> {
  await conCamara(titulo, codigo => {
    vibrarAlEscanear()
    return alLeer(codigo.trim())
  })
}

/** Reads one code in the way that this device does: by camera, or with the laser of a handheld terminal. Nothing when the user went back. */
export async function escanearCodigo(titulo = 'Escanear código'): Promise<string | undefined> {
  let leido: string | typeof USAR_CAMARA | undefined = USAR_CAMARA
  if (leeConLaser())
    leido = await abrirDialogo<string | typeof USAR_CAMARA>(
      cerrar => createElement(DialogoLaser, { titulo, cerrar }),
      'laser',
    )
  if (leido === USAR_CAMARA) {
    leido = await conCamara(titulo)
    if (leido) vibrarAlEscanear()
  }
  const codigo = typeof leido === 'string' ? leido.trim() : ''
  return codigo || undefined
}
