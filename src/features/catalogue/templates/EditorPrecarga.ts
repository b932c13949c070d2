/*
 * Holds a sale template as a form with editable lines and turns it into the stored record. On the
 * way in, renglonDe makes text with VAT out of net prices; on the way out, guardar takes the VAT
 * off again. The lines live in the form's data, where Renglones reads and replaces them, so there
 * is one copy of them. Saving checks the data first, then asks for permission, then for consent to
 * lowered prices, and writes last; a refusal on the way leaves the stored template as it was.
 */
import { makeAutoObservable } from 'mobx'
import type { LineaPrecargaVenta, PrecargaVenta } from '#business/article/PrecargaVenta'
import { acordarPrecios } from '#business/consent/bajarPrecio'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import type { Registro } from '#data/sync/Coleccion'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { leerDinero } from '#ui/text/formato'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import { juntarRenglones } from '../lines/juntarRenglones'
import type { Renglon } from '../lines/Renglon'
import { Renglones } from '../lines/Renglones'
import { elegirPrecarga } from './elegirPrecarga'

type PrecargaGuardada = PrecargaVenta & Registro

export interface RenglonPrecarga extends Renglon {
  /** What the customer pays for one; empty: what it costs on the day of the sale. */
  readonly precio: string
  /** What it is called on the ticket; empty: as in the catalogue. */
  readonly enTicket: string
}

interface DatosPrecarga {
  nombre: string
  notas: string
  lineas: readonly RenglonPrecarga[]
}

const ARTICULOS = ['artículo', 'artículos'] as const

/**
 * Makes an editable line of a stored one. Each gets a fresh key, so lines from two templates
 * cannot clash in one editor. Where no local article is found, the line is still made and goes by
 * its ticket name. A stored price of 0 means that none was set and becomes empty text, while
 * 862.068966 becomes "1000.00".
 */
function renglonDe({ idArticulo, cantidad, precioUnitario, nombreLinea }: LineaPrecargaVenta) {
  const articulo = buscarLocalId('articulo', idArticulo)
  return {
    clave: nuevoUuid(),
    articulo,
    nombre: (articulo && buscar('ListaArticulos').porUuid(articulo)?.nombre) || nombreLinea || undefined,
    cantidad,
    precio: precioUnitario ? precioConIva(precioUnitario).toFixed(2) : '',
    enTicket: nombreLinea,
  }
}

const datosDe = (precarga?: PrecargaVenta): DatosPrecarga => ({
  nombre: precarga?.nombrePrecarga ?? '',
  notas: precarga?.notas ?? '',
  lineas: (precarga?.items ?? []).map(renglonDe),
})

const copiaDe = ({ nombrePrecarga }: PrecargaVenta) => `Copia de ${nombrePrecarga}`

/** A sale template while it is put together. `copia`: a new one that begins like that one. */
export class EditorPrecarga {
  readonly f: Formulario<DatosPrecarga, PrecargaGuardada>
  /**
   * This initializer runs before the constructor body has set f. That works because leer and poner
   * look f up when they are called, not when they are made.
   */
  readonly renglones = new Renglones<RenglonPrecarga>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    // A price that nobody typed stays the catalogue's: kept as it is now, it would be one below the list after the next rise.
    nuevo: (_, precio = '') => ({ precio, enTicket: '' }),
    seSuma: () => true,
    // Empty text and a typed 0 both fall through to the catalogue price with VAT, and a line
    // without an article counts as 0.
    valor: ({ precio }, articulo) => leerDinero(precio) || precioConIva(articulo?.precioVenta ?? 0),
    conServicios: true,
    conAltas: true,
    precioDeVenta: true,
  })

  constructor(
    private readonly precarga: PrecargaGuardada | undefined,
    copia?: PrecargaGuardada,
  ) {
    // A copy supplies the first data in place of precarga, but not the identity: guardar looks at
    // precarga for the id, so what began as a copy is stored under a new one.
    this.f = new Formulario<DatosPrecarga, PrecargaGuardada>(
      copia ? { ...datosDe(copia), nombre: copiaDe(copia) } : datosDe(precarga),
      {
        revisar: datos => this.revisar(datos),
        guardar: (datos, uuid) => this.guardar(datos, uuid),
        alFallar: 'No se pudo guardar la precarga. Lo que escribiste sigue aquí.',
      },
    )
    // autoBind matters to the screen, which takes nombrarEnTicket out of the editor and passes
    // elegirOtra as a bare handler; unbound, both would lose this. The private precarga has to be
    // named in the type argument to be excluded here.
    makeAutoObservable<this, 'precarga'>(
      this,
      { f: false, renglones: false, precarga: false },
      { autoBind: true },
    )
  }

  async nombrarEnTicket(renglon: RenglonPrecarga): Promise<void> {
    const enTicket = await ingresarTexto({
      titulo: 'Nombre en documento',
      inicial: renglon.enTicket || this.renglones.nombreDe(renglon),
      valorCatalogo: this.renglones.nombreDe(renglon),
    })
    // Undefined means that the dialog gave no answer, unlike empty text, which removes the name. A
    // name equal to the catalogue's is stored as empty too, so the line follows a later renaming
    // of the article.
    if (enTicket === undefined) return
    const propio = enTicket.trim() === this.renglones.nombreDe(renglon) ? '' : enTicket.trim()
    this.renglones.cambiar(renglon, { enTicket: propio })
  }

  async elegirOtra(): Promise<void> {
    const otra = await elegirPrecarga('Usar precarga como base', {
      menos: this.precarga?.idUuid,
      mensaje: 'Se agregan sus artículos a esta precarga (si ya están, suma cantidades).',
    })
    if (otra) this.sumar(otra)
  }

  /** What is here already becomes more, at the price and under the name that it has here. */
  sumar(otra: PrecargaVenta) {
    const { lineas, nombre } = this.f.datos
    // Lines whose article is not found here, or whose quantity is not above zero, are not taken
    // over.
    const suyas = otra.items.map(renglonDe).filter(({ articulo, cantidad }) => articulo && cantidad > 0)
    const juntas = juntarRenglones(lineas, suyas)
    this.f.cambiar('lineas', juntas)
    // A name that was already typed stays; a blank one is filled from the other template.
    if (!nombre.trim()) this.f.cambiar('nombre', copiaDe(otra))
    // Merged lines do not add to the length. One line joined by three, one of them for the same
    // article, gives 3 − 1 = 2 new ones; with 0 the notice speaks of added quantities instead.
    const nuevas = juntas.length - lineas.length
    avisarHecho(
      `${otra.nombrePrecarga}: ${nuevas ? `${contar(nuevas, ARTICULOS)} más` : 'cantidades sumadas'}`,
    )
  }

  /**
   * The order is that of the messages: the name, then an empty list, then a fault in a line, and a
   * repeated article last.
   */
  private revisar({ nombre, lineas }: DatosPrecarga): Falla<DatosPrecarga> | undefined {
    if (!nombre.trim()) return { campo: 'nombre', mensaje: 'Escribe un nombre' }
    if (!lineas.length) return { campo: 'lineas', mensaje: 'Agrega al menos un artículo' }
    const mensaje = this.renglones.falta ?? this.repetido
    return mensaje === undefined ? undefined : { campo: 'lineas', mensaje, titulo: 'Artículos' }
  }

  /** A ticket has one line of each product, at one price. */
  private get repetido(): string | undefined {
    const { todos, nombreDe } = this.renglones
    // Finds the first line whose article already stands further up. With Cámara, Cable, Cable the
    // third line has index 2, but its article is first found at 1.
    const otra = todos.find((linea, i) => todos.findIndex(({ articulo }) => articulo === linea.articulo) < i)
    return otra && `${nombreDe(otra)} está dos veces: deja una sola línea`
  }

  /** The till asks nobody for the price of a template. Whoever only writes a note on it asks for nothing. */
  private async acordarPrecios({ lineas }: DatosPrecarga): Promise<boolean> {
    // Applies to a stored template whose lines are untouched. A new one, also one begun from a
    // copy, goes on to the question about prices.
    if (this.precarga && !('lineas' in this.f.cambios)) return true
    const dichos = lineas.map(linea => ({ ...linea, precio: leerDinero(linea.precio) ?? 0 }))
    // A line without a price of its own is sold at the price of the day, so there is nothing to
    // agree on and it is left out.
    return acordarPrecios(dichos.filter(({ precio }) => precio > 0))
  }

  private async guardar(datos: DatosPrecarga, uuid: string): Promise<PrecargaGuardada | undefined> {
    const nombrePrecarga = datos.nombre.trim()
    const permiso = { titulo: 'Guardar precarga', lineas: [nombrePrecarga] }
    if (!(await pedirPermiso('acc.articulos.mutar', permiso))) return undefined
    if (!(await this.acordarPrecios(datos))) return undefined
    // A stored template keeps its id, and a new one takes the one that the form hands over.
    const idUuid = this.precarga?.idUuid ?? uuid
    // The hidden state is carried over, so editing does not bring a hidden template back. An empty
    // price is stored as 0, which renglonDe reads as no price again.
    return obtenerListaPrecargas().guardar(
      {
        idUuid,
        idPrecarga: asignarNumero('precarga', idUuid),
        oculto: this.precarga?.oculto ?? false,
        nombrePrecarga,
        notas: datos.notas.trim(),
        items: datos.lineas.map(({ articulo = '', cantidad, precio, enTicket }) => ({
          idArticulo: asignarNumero('articulo', articulo),
          cantidad,
          precioUnitario: precioSinIva(leerDinero(precio) ?? 0),
          nombreLinea: enTicket,
        })),
      },
      this.precarga,
    )
  }
}
