import { moduloEnUso } from '#nav/access/moduloEnUso'
import { cumple } from '#nav/access/permisos'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/useAtajos'
import { comoSeMuestra, lugares, seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'

const BUSCAR: AtajoTeclado = {
  tecla: 'F3',
  etiqueta: 'Buscar opción',
  accion: () => teclado.ganchos.buscar?.(),
}

/** The function keys that work on the home screen now: by rights, switches, and whether there is a page to open. */
export const atajosInicio = (): AtajoTeclado[] =>
  [
    BUSCAR,
    ...lugares()
      .flatMap(lugar => (lugar.atajo ? comoSeMuestra(lugar, lugar.atajo) : []))
      .filter(
        atajo =>
          cumple(atajo) &&
          (!atajo.modulo || moduloEnUso(atajo.modulo)) &&
          (atajo.tab || seLeOfrece(atajo.ruta)),
      )
      .map(({ tecla, etiqueta, ruta }) => ({
        tecla,
        etiqueta,
        accion: () => void abrirRuta(ruta, { enPestana: true }),
      })),
  ].sort((uno, otro) => Number(uno.tecla.slice(1)) - Number(otro.tecla.slice(1)))

/** Inside an `observer`, for as long as the home screen shows. */
export const useAtajosInicio = () => useAtajos(10, atajosInicio(), { titulo: 'Inicio' })
