/*
 * Builds the form for the parking rates and translates between its texts and the rate record. One
 * table describes the fields, and their order, labels, kind of number and checks all follow from
 * it. The same check serves the form and tarifaEscrita, so a text the form rejects never enters a
 * rate.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { obtenerTarifas, type Tarifa } from '../Tarifa'

/**
 * Every rate column ends up in here, so a new one without an entry in CAMPOS is a type error.
 */
type CampoTarifa = Exclude<keyof Tarifa, 'idUuid' | 'oculto'>
type TextosTarifa = Record<CampoTarifa, string>

interface Descripcion {
  etiqueta: string
  /** Pieces or minutes; else pesos. */
  entero?: true
  ayuda?: string
}

const CAMPOS: Record<CampoTarifa, Descripcion> = {
  primeraHora: { etiqueta: '1ra hora Auto' },
  tarifaMoto: { etiqueta: '1ra hora Moto' },
  tarifaCamioneta: { etiqueta: '1ra hora Camioneta' },
  costoFraccion: { etiqueta: 'Costo fracción' },
  minutosFraccion: { etiqueta: 'Minutos por fracción', entero: true },
  minutosTolerancia: { etiqueta: 'Tolerancia (min)', entero: true },
  tarifaMaximaDia: { etiqueta: 'Tope máximo día', ayuda: 'Con 0 no hay tope' },
  boletoPerdido: { etiqueta: 'Boleto perdido' },
  capacidadCajones: { etiqueta: 'Capacidad cajones', entero: true },
}
/**
 * The order of the keys is the order on screen, and also the order in which errors are reported.
 */
export const camposTarifa = Object.keys(CAMPOS) as CampoTarifa[]

/**
 * Gives the message to show, or undefined when the text is fine. Amounts may be 0, but a fraction
 * of 0 minutes is refused, as the price is divided by it.
 */
const fallaDe = (campo: CampoTarifa, texto: string): string | undefined => {
  const { entero } = CAMPOS[campo]
  if (!texto.trim()) return 'Escribe un número'
  const falla = fallaDeNumero(texto, { entero })
  return falla ?? (campo === 'minutosFraccion' && leerDinero(texto) === 0 ? 'Al menos 1 minuto' : undefined)
}

/** What the fields say; where one can't be read, what the yard charges now. */
export const tarifaEscrita = (textos: TextosTarifa): Tarifa => {
  // The current rate lies underneath, and it also brings the id. If costoFraccion reads "abc", its
  // key is left out and the current cost shows through.
  const { enVigor } = obtenerTarifas()
  const escritos = camposTarifa.flatMap(campo =>
    fallaDe(campo, textos[campo]) ? [] : [[campo, leerDinero(textos[campo])] as const],
  )
  return { ...enVigor, ...Object.fromEntries(escritos) }
}

export function nuevoFormularioTarifa() {
  const lista = obtenerTarifas()
  const visto = lista.enVigor
  // Whole numbers lose their thousands commas, so 1,200 is edited as 1200. Amounts get two
  // decimals: 25 becomes "25.00".
  const escrito = (campo: CampoTarifa) =>
    CAMPOS[campo].entero ? formatearCantidad(visto[campo]).replaceAll(',', '') : visto[campo].toFixed(2)
  return new Formulario<TextosTarifa, Tarifa>(
    Object.fromEntries(camposTarifa.map(campo => [campo, escrito(campo)])) as TextosTarifa,
    {
      campos: Object.fromEntries(
        camposTarifa.map(campo => {
          // The flag becomes the field's tipo, and only the label and the help text are passed on.
          const { entero, ...descripcion } = CAMPOS[campo]
          return [campo, { ...descripcion, tipo: entero ? 'entero' : 'dinero' } as const]
        }),
      ),
      // Stops at the first field with a fault and returns nothing when all pass.
      revisar: textos => {
        for (const campo of camposTarifa) {
          const mensaje = fallaDe(campo, textos[campo])
          if (mensaje) return { campo, mensaje }
        }
      },
      guardar: async textos => {
        // Asked at each save. Without the permission nothing is written.
        const permiso = await pedirPermiso('acc.articulos.mutar', {
          titulo: 'Tarifas de estacionamiento',
          lineas: ['Cambiar lo que cuesta el estacionamiento'],
        })
        // The first one is a new record.
        const conocida = lista.porUuid(visto.idUuid) && visto
        return permiso && lista.guardar(tarifaEscrita(textos), conocida)
      },
      alFallar: 'No se pudieron guardar las tarifas',
    },
  )
}
