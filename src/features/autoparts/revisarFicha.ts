import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo } from '#business/article/textosBusqueda'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import type { Falla } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import type { DatosFicha } from './DatosFicha'
import { obtenerRefacciones } from './IndiceRefacciones'

type Pieza = Pick<DatosFicha, 'numeroParte' | 'marcaPieza'>

/** The other article that is this part of this maker already. A deleted one leaves its number to others. */
export function duenoDeParte({ numeroParte, marcaPieza }: Pieza, articulo?: Articulo): Articulo | undefined {
  const codigo = compactarCodigo(numeroParte)
  const marca = marcaPieza.trim().toUpperCase()
  if (!codigo) return undefined
  return obtenerRefacciones()
    .fichas.por('codigo', codigo)
    .filter(ficha => compactarCodigo(ficha.numero_parte) === codigo && ficha.marca_pieza === marca)
    .flatMap(ficha => buscar('ListaArticulos').porUuid(ficha.id_producto) ?? [])
    .find(otro => otro.idUuid !== articulo?.idUuid)
}

export const parteRepetida = ({ nombre }: Articulo) =>
  `Ya existe otro artículo con la misma marca y número de parte: «${nombre}»`

type Campo = keyof DatosFicha & string

/** Without its amount the till would ask for no old part, and for no money in its place. */
const sinDeposito = ({ requiereCasco, importeCasco }: DatosFicha) =>
  requiereCasco &&
  moduloEnUso('cascos_cambio') &&
  !leerDinero(importeCasco) &&
  'Escribe cuánto deja de depósito quien no trae su casco'

const REVISIONES: [Campo, (datos: DatosFicha, articulo?: Articulo) => string | false | undefined][] = [
  [
    'numeroParte',
    (d, articulo) => {
      const dueno = duenoDeParte(d, articulo)
      return dueno && parteRepetida(dueno)
    },
  ],
  ['precioMecanico', d => fallaDeNumero(d.precioMecanico)],
  ['precioTaller', d => fallaDeNumero(d.precioTaller)],
  ['precioFlotilla', d => fallaDeNumero(d.precioFlotilla)],
  ['importeCasco', d => fallaDeNumero(d.importeCasco) ?? sinDeposito(d)],
  ['diasGarantia', d => fallaDeNumero(d.diasGarantia, { entero: true })],
  [
    'factorConversion',
    d =>
      fallaDeNumero(d.factorConversion) ??
      (leerDinero(d.factorConversion) === 0 && 'El factor de conversión debe ser mayor a 0'),
  ],
]

/** Whoever changes the other one of them has to do with it, too; a switch has no room for what is wrong. */
const CON_OTRO: { readonly [campo in Campo]?: Campo } = {
  numeroParte: 'marcaPieza',
  importeCasco: 'requiereCasco',
}

/** The first thing that keeps a part's sheet from being saved, among the fields that `importa`. */
export function revisarFicha(
  datos: DatosFicha,
  articulo?: Articulo,
  importa: (campo: string) => boolean | undefined = () => true,
): Falla<DatosFicha> | undefined {
  for (const [campo, revisar] of REVISIONES) {
    const otro = CON_OTRO[campo]
    const mensaje = (importa(campo) || (otro && importa(otro))) && revisar(datos, articulo)
    if (mensaje) return { campo, mensaje }
  }
  return undefined
}

/**
 * The same where the sheet stands by itself: a dialog may show only some of its fields, and what was wrong before in another
 * one would keep it open without a word.
 */
export const revisarTocados = (datos: DatosFicha, vistos: DatosFicha, articulo?: Articulo) =>
  revisarFicha(datos, articulo, campo => datos[campo as Campo] !== vistos[campo as Campo])
