import type { PropsCampoTexto } from '../fields/CampoTexto'
import { esRfc } from '../fields/leerRfc'
import type { TipoTexto } from '../fields/textoCampo'
import { limpiarTexto, soloDigitos } from '../fields/textoCampo'
import { leerDinero } from '../text/formato'
import type { Falla } from './Formulario'

/** The fields of a form that hold a text. */
export type NombreDeTexto<D> = { [C in keyof D]: D[C] extends string ? C : never }[keyof D] & string

/** A text field: how it looks, and what must be true of it. */
interface DescripcionCampo
  extends Omit<PropsCampoTexto, 'valor' | 'alCambiar' | 'error' | 'soloLectura' | 'requerido'> {
  /** Said where it is left empty. */
  obligatorio?: string
  /** Said where its text isn't what its `tipo` asks for. */
  invalido?: string
}

export type CamposDeTexto<D> = { readonly [campo in NombreDeTexto<D>]?: DescripcionCampo }

const cantidad = (texto: string) => (leerDinero(texto) ?? -1) >= 0
const entero = (texto: string) => cantidad(texto) && Number.isInteger(leerDinero(texto))

const VALIDOS: { [tipo in TipoTexto]?: (texto: string) => boolean } = {
  telefono: texto => soloDigitos(texto).length === 10,
  rfc: esRfc,
  correo: texto => /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(texto),
  entero,
  decimal: cantidad,
  dinero: cantidad,
}

/** All texts as their fields let them through, whoever put them there. */
export function limpiarCampos<D extends object>(campos: CamposDeTexto<D>, datos: D): D {
  const limpios = Object.entries<DescripcionCampo | undefined>(campos).map(([campo, descripcion]) => [
    campo,
    limpiarTexto(datos[campo as NombreDeTexto<D>] as string, descripcion!).trim(),
  ])
  return { ...datos, ...Object.fromEntries(limpios) }
}

/** The first of these texts that is wrong, in the order in which they are described. */
export function revisarCampos<D>(campos: CamposDeTexto<D>, datos: D): Falla<D> | undefined {
  for (const [nombre, descripcion] of Object.entries<DescripcionCampo | undefined>(campos)) {
    const { tipo = 'texto', obligatorio, invalido } = descripcion!
    const campo = nombre as NombreDeTexto<D>
    const texto = datos[campo] as string
    const valido = VALIDOS[tipo]?.(texto) ?? true
    const mensaje = texto ? !valido && invalido : obligatorio
    if (mensaje) return { campo, mensaje }
  }
}
