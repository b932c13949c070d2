/*
 * Edits the expiry day of one receipt line and draws nothing unless its article is perishable.
 * Typed text and calendar choices both end up in `caduca` through `renglones.cambiar`, as an ISO
 * date where a day could be read. While somebody types, the field shows the raw text; after
 * leaving it, the stored day.
 */
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef, useState } from 'react'
import { leerFechaFlexible } from '#data/database/valores'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { fechaCorta } from '#ui/text/formato'
import { leerDia } from '#ui/text/leerDia'
import type { ControladorIngreso } from './ControladorIngreso'
import type { RenglonIngreso } from './DatosIngreso'

interface PropsCaducidad {
  linea: RenglonIngreso
  ingreso: ControladorIngreso
  alTerminar: () => unknown
}

/** The last day of goods that don't keep, typed as their box has it or picked in the calendar. */
export const CaducidadLinea = observer(({ linea, ingreso, alTerminar }: PropsCaducidad) => {
  const { renglones } = ingreso
  // "15/3" is a day already, and "15/3/28" another one.
  const [escrita, setEscrita] = useState<string>()
  const campo = useRef<HTMLInputElement>(null)
  const seCorrige = ingreso.porCorregir === linea.clave
  // Runs when the receipt names this line as the one to correct. `alCorregir` clears that mark
  // after the focus, so the same line can be marked again later.
  useLayoutEffect(() => {
    if (!seCorrige) return
    campo.current?.focus()
    ingreso.alCorregir()
  }, [seCorrige, ingreso])
  // Stands below the hooks, because React needs them called in the same order at each render.
  if (!renglones.articuloDe(linea)?.perecedero) return null
  const nombre = `Caducidad de ${renglones.nombreDe(linea)}`
  const dia = leerFechaFlexible(linea.caduca)
  const poner = (caduca: string | undefined) => renglones.cambiar(linea, { caduca })
  const elegir = async () => {
    const elegido = await elegirFecha({ titulo: nombre, inicial: dia })
    if (elegido) poner(elegido.toISOString())
  }
  return (
    <span className="caducidad">
      <CampoTexto
        compacto
        deNuevo
        nombre={nombre}
        pista="Caduca"
        refCampo={campo}
        valor={escrita ?? (dia ? fechaCorta(dia) : (linea.caduca ?? ''))}
        alCambiar={texto => {
          // Text that is no day is stored as typed, so the check before saving can refuse it
          // instead of losing it. Blank text clears the day.
          setEscrita(texto)
          poner(leerDia(texto)?.toISOString() ?? (texto.trim() || undefined))
        }}
        alSalir={() => setEscrita(undefined)}
        alEnviar={alTerminar}
        final={
          <BotonIcono
            icono="event_outlined"
            etiqueta={`Calendario: ${nombre}`}
            tamano={18}
            sinTab
            alPresionar={elegir}
          />
        }
      />
    </span>
  )
})
