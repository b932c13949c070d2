import { useState } from 'react'
import { formatearDinero, leerDinero } from '../text/formato'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'
import { fallaDeNumero } from './textoCampo'

interface PropsCampoNumero
  extends Omit<
    PropsCampoTexto,
    'valor' | 'alCambiar' | 'tipo' | 'alEnviar' | 'alEntrar' | 'alSalir' | 'filtro' | 'maximo'
  > {
  valor: number | undefined
  /** With every key. An empty field is `undefined`, and so is one that can't be read: see `cifrasLegibles`. */
  alCambiar: (valor: number | undefined) => void
  tipo?: 'entero' | 'decimal' | 'dinero'
  /** A number outside is moved to the border when the field is left. */
  minimo?: number
  maximo?: number
  alEnviar?: (valor: number | undefined) => unknown
  alSalir?: (valor: number | undefined) => void
}

/** 478.50, as prices are written; what has more than cents shows them. */
const enPesos = (valor: number) => {
  const texto = valor.toFixed(2)
  return Number(texto) === valor ? texto : String(valor)
}

/** For a controller that holds a number; one that holds the typed text takes `CampoTexto`. */
export function CampoNumero({
  valor,
  alCambiar,
  tipo = 'decimal',
  minimo = Number.NEGATIVE_INFINITY,
  maximo = Number.POSITIVE_INFINITY,
  alEnviar,
  alSalir,
  ...campo
}: PropsCampoNumero) {
  // While somebody types, "12." and "0.50" must stay as they stand.
  const [escrito, setEscrito] = useState<string>()
  const plano = valor === undefined ? '' : tipo === 'dinero' ? enPesos(valor) : String(valor)
  const enReposo =
    tipo === 'dinero' && valor !== undefined ? formatearDinero(valor, { simbolo: false }) : plano
  const leer = (texto: string) =>
    fallaDeNumero(texto, {
      entero: tipo === 'entero',
      cantidad: tipo !== 'dinero',
      negativos: campo.negativos,
    })
      ? undefined
      : leerDinero(texto)
  const vigente = escrito !== undefined && leer(escrito) === valor ? escrito : plano

  const salir = () => {
    // What can't be read stays in sight.
    if (valor !== undefined || leer(escrito ?? '') !== undefined || !escrito?.trim()) setEscrito(undefined)
    const dentro = valor === undefined ? undefined : Math.min(maximo, Math.max(minimo, valor))
    if (dentro !== valor) alCambiar(dentro)
    alSalir?.(dentro)
  }

  return (
    <CampoTexto
      {...campo}
      tipo={tipo}
      valor={escrito === undefined ? enReposo : vigente}
      alCambiar={texto => {
        setEscrito(texto)
        alCambiar(leer(texto))
      }}
      alEntrar={() => setEscrito(plano)}
      alSalir={salir}
      alEnviar={alEnviar && (() => alEnviar(valor))}
    />
  )
}
