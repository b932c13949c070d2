import { useState } from 'react'
import { inicioDelDia } from '#data/database/tiempo'
import { elegirFecha } from '../dialogs/dialogos'
import { fechaCorta } from '../text/formato'
import { leerDia } from '../text/leerDia'
import { CampoElegido } from './CampoElegido'
import { enfocarSiguiente } from './enfocarSiguiente'

interface PropsCampoFecha {
  etiqueta: string
  /** What its calendar is called, where the field's own name says too little by itself. */
  titulo?: string
  valor?: Date
  /** Where the calendar opens as long as there is none; without it at today. */
  propuesta?: Date
  alCambiar: (valor: Date | undefined) => void
  desde?: Date
  hasta?: Date
  /** What it tells of has mostly happened: who writes no year means the last such day. */
  yaFue?: boolean
  /** It may be left out, and taken out again. */
  opcional?: boolean
  requerido?: boolean
  error?: string
  deshabilitado?: boolean
}

/** Who writes no year means the next such day that may be chosen, or the last one where none can come. */
function leerEntre(
  texto: string,
  { desde, hasta, yaFue }: Pick<PropsCampoFecha, 'desde' | 'hasta' | 'yaFue'>,
) {
  const hoy = new Date()
  const ultimo = hasta && hasta <= hoy ? hasta : yaFue && hoy
  const unAnioAntes = ultimo && new Date(ultimo.getFullYear() - 1, ultimo.getMonth(), ultimo.getDate() + 1)
  const dia = leerDia(texto, unAnioAntes || (desde && desde > hoy ? desde : hoy))
  const cabe = dia && (!desde || dia >= inicioDelDia(desde)) && (!hasta || dia <= hasta)
  return cabe ? dia : undefined
}

function queFalta({ desde, hasta }: Pick<PropsCampoFecha, 'desde' | 'hasta'>) {
  const limites = [desde && `desde el ${fechaCorta(desde)}`, hasta && `hasta el ${fechaCorta(hasta)}`]
  return ['Escribe el día como 15/03/2028', ...limites.filter(Boolean)].join(', ')
}

/** A day, typed or picked in a calendar: by tap, Enter or blank. */
export function CampoFecha({
  etiqueta,
  titulo = etiqueta,
  valor,
  propuesta = new Date(),
  alCambiar,
  desde,
  hasta,
  yaFue,
  opcional,
  error,
  ...campo
}: PropsCampoFecha) {
  /** "15/3" is a day already, and "15/3/28" another one. */
  const [escrito, setEscrito] = useState<string>()
  const [dejado, setDejado] = useState(false)
  const limites = { desde, hasta, yaFue }
  const ilegible = escrito?.trim() && !leerEntre(escrito, limites) ? queFalta(limites) : undefined
  const elegir = async () => {
    const fecha = await elegirFecha({ titulo, inicial: valor ?? propuesta, desde, hasta })
    if (!fecha) return
    setEscrito(undefined)
    alCambiar(fecha)
  }
  const escribir = (texto: string) => {
    setEscrito(texto)
    setDejado(false)
    const dia = leerEntre(texto, limites)
    if (dia || (opcional && !texto.trim())) alCambiar(dia)
  }
  const dejar = () => {
    setDejado(true)
    if (!ilegible) setEscrito(undefined)
  }
  return (
    <CampoElegido
      {...campo}
      etiqueta={etiqueta}
      valor={escrito ?? fechaCorta(valor)}
      conTeclas
      ilegible={ilegible}
      error={error ?? (dejado ? ilegible : undefined)}
      alCambiar={escribir}
      alSalir={dejar}
      alTeclear={evento => {
        if (evento.key !== 'Enter' || !escrito?.trim()) return
        // It is answered: no calendar opens.
        evento.preventDefault()
        if (enfocarSiguiente(evento.currentTarget.closest<HTMLElement>('[data-pasos]'))) return
        dejar()
        if (evento.currentTarget instanceof HTMLInputElement) evento.currentTarget.select()
      }}
      alElegir={elegir}
      alQuitar={
        opcional
          ? () => {
              setEscrito(undefined)
              alCambiar(undefined)
            }
          : undefined
      }
    />
  )
}
