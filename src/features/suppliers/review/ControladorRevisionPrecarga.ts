/*
 * Holds a supplier's document while somebody looks it over, and turns it into the data of a goods
 * receipt. Lines come from the document or a saved draft, are compared with the local catalogue,
 * and from then on are replaced, not mutated. Choosing a supplier can match further lines through
 * the names he is known to use. Costs, states and the final result are derived from the current
 * lines, and a reaction saves a draft after changes. Whoever owns the controller must call
 * `alCerrar` when done, after `descartar` if nothing is to be kept.
 */
import { makeAutoObservable, observableRef, reaction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { medidaDeClave, seguirClaveUnidad, seVendePorKilo } from '#business/article/claveDeMedida'
import { guardarPreferenciaIva, leerRegistrarConIva } from '#business/supplier/preferenciaIva'
import type { ResultadoRevisionPrecarga } from '#business/supplier/recepcion'
import type { PrecargaArticulo } from '#features/catalogue/editor/DatosArticulo'
import { escanearArticulo } from '#features/catalogue/puertas'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { buscarOpcional } from '#registry'
import { avisarHecho, avisoAdvertencia } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { articuloDeLinea } from './articuloDeLinea'
import { type BorradorPrecarga, guardarBorradorPrecarga } from './borradorPrecarga'
import type { CandidatoArticulo, DocumentoCompra } from './DocumentoCompra'
import {
  type CampoLinea,
  candidatoDe,
  conCampo,
  costoPorPieza,
  diferenciaContraTotal,
  estadoLinea,
  formatoCorto,
  type LineaPrecarga,
  lineaPrecarga,
  notaConversion,
  piezas,
  piezasEnteras,
  tasaDe,
  textoPrecio,
} from './LineaPrecarga'
import { aliasProveedores } from './ListaAliasProveedores'
import { facturasCapturadas } from './ListaFacturasCapturadas'
import { aliasDe, cuestaOtraCosa, igualar, piezasPropuestas } from './reconocerLineas'

/**
 * Adds the controller to the registry's own interface, so looking it up by this name is typed. It
 * has no effect at run time.
 */
declare module '#registry' {
  interface Servicios {
    ControladorRevisionPrecarga: ControladorRevisionPrecarga
  }
}

const ESPERA_BORRADOR_MS = 600

/**
 * Neither the cloud nor a draft tells all that is known of a product here. What isn't in the catalogue, or no longer, is none: no
 * receipt could take it.
 */
function comoEsAqui(candidato: CandidatoArticulo): CandidatoArticulo | undefined {
  // Three outcomes: a known article is taken afresh from the catalogue; an unknown one is dropped
  // once the list has loaded; before that nobody can tell, so the candidate stays as it came.
  const articulos = buscarOpcional('ListaArticulos')
  const articulo = articulos?.porNumero(candidato.idArticulo)
  if (articulo) return candidatoDe(articulo)
  return articulos?.cargada ? undefined : candidato
}

/**
 * A line whose product is gone also loses its confirmation, so it turns red and has to be matched
 * again. Candidates that are gone drop out of the list.
 */
function conLosDeAqui(linea: LineaPrecarga): LineaPrecarga {
  const articulo = linea.articulo && comoEsAqui(linea.articulo)
  return {
    ...linea,
    articulo,
    candidatos: linea.candidatos.flatMap(candidato => comoEsAqui(candidato) ?? []),
    confirmada: linea.confirmada && articulo !== undefined,
  }
}

/** A supplier's document on its way into a goods receipt: each line is matched, corrected or left out. */
export class ControladorRevisionPrecarga {
  lineas: readonly LineaPrecarga[]
  /** UUID; empty for none. */
  idProveedor: string
  referencia: string
  fecha: Date | undefined
  aCredito = false
  registrarConIva = leerRegistrarConIva()
  #descartada = false
  #soltar: () => void

  constructor(
    readonly documento: DocumentoCompra,
    idProveedor = '',
    borrador?: BorradorPrecarga,
  ) {
    // A draft's lines win over those of the document and keep their `uid`; fresh ones are numbered
    // from 1. Either way they go through the catalogue, which may have changed since the draft was
    // saved.
    const lineas = borrador?.lineas ?? documento.lineas.map((linea, i) => lineaPrecarga(linea, i + 1))
    this.lineas = lineas.map(conLosDeAqui)
    this.idProveedor = idProveedor
    // Credit needs somebody to owe, so it stays off while no supplier is known, even if the paper
    // says so. The same rule is kept wherever `aCredito` or the supplier changes.
    this.aCredito = documento.aCredito === true && idProveedor !== ''
    this.referencia = documento.folio ?? ''
    this.fecha = documento.fecha
    if (borrador) {
      const proveedores = buscarOpcional('ListaProveedores')
      // He may have been deleted since.
      const esta = !proveedores?.cargada || proveedores.porUuid(borrador.idProveedor)
      this.idProveedor = esta ? borrador.idProveedor : ''
      this.referencia = borrador.referencia
      this.fecha = borrador.fecha
      this.aCredito = borrador.aCredito && this.idProveedor !== ''
      this.registrarConIva = borrador.registrarConIva
    }
    // Must come before the reaction, which would otherwise read plain fields and never run again.
    // `lineas` is observed by reference only, so a change counts only when the array is replaced.
    // `autoBind` lets methods such as `recibir` be handed over as callbacks.
    makeAutoObservable(
      this,
      { documento: false, lineas: observableRef, fecha: observableRef },
      { autoBind: true },
    )
    // The first save happens at once, so even an untouched document has a draft; later changes
    // within 600 ms are gathered into one.
    this.#soltar = reaction(() => this.borrador, guardarBorradorPrecarga, {
      delay: ESPERA_BORRADOR_MS,
      fireImmediately: true,
    })
  }

  /** Whoever leaves without applying finds it again. */
  alCerrar() {
    // Disposing also drops a save that is still waiting out its delay, so the last changes are
    // written here directly, unless the review was discarded.
    this.#soltar()
    if (!this.#descartada) void guardarBorradorPrecarga(this.borrador)
  }

  private get borrador(): BorradorPrecarga {
    const { documento, lineas, idProveedor, referencia, fecha, aCredito, registrarConIva } = this
    return {
      documento,
      lineas,
      idProveedor,
      referencia: referencia.trim(),
      fecha,
      aCredito,
      registrarConIva,
      guardadoEn: new Date(),
    }
  }

  /**
   * Per piece, with or without VAT as `registrarConIva` says. A box of 2 printed at 232 with 16 %
   * VAT included costs 116 a piece with it, 100 without.
   */
  costo(linea: LineaPrecarga): number {
    return costoPorPieza(linea, this.documento.preciosIncluyenIva, this.registrarConIva)
  }

  /** With its cost in sight somebody says what a new product is sold for. */
  articuloNuevo(linea: LineaPrecarga): PrecargaArticulo {
    const costo = this.costo(linea)
    return articuloDeLinea(
      linea,
      costo > 0 ? { costo: textoPrecio(costo), costoConIva: this.registrarConIva } : undefined,
    )
  }

  /**
   * Lines whose quantity can't be stocked are left out: 1.5 of something counted in pieces would
   * be rounded to 2 and inflate the sum.
   */
  get total(): number {
    return this.lineas
      .filter(piezasEnteras)
      .reduce((suma, linea) => suma + piezas(linea) * this.costo(linea), 0)
  }

  /**
   * Positive where the lines come to more than the document. The margin is 1 % of its total, at
   * least 1: for a total of 500 with nothing withheld, lines of 504 give nothing and lines of 506
   * give 6.
   */
  get diferencia(): number | undefined {
    return diferenciaContraTotal(this.documento, this.lineas)
  }

  contar(estado: ReturnType<typeof estadoLinea>): number {
    return this.lineas.filter(linea => estadoLinea(linea) === estado).length
  }

  /**
   * Position of the line shown last, -1 for none. Being a private `#` field it isn't observable,
   * so moving on redraws nothing by itself.
   */
  #vista = -1

  /** The next line that somebody has to look at, red ones before the others; after the last one the first again. */
  siguientePendiente(): LineaPrecarga | undefined {
    const estado = this.contar('rojo') ? 'rojo' : 'amarillo'
    const pendientes = this.lineas.filter(linea => estadoLinea(linea) === estado)
    const lugar = (linea: LineaPrecarga) => this.lineas.indexOf(linea)
    // With pending lines at 0, 2 and 5 and the last one seen at 2, this gives 5; the next call
    // finds nothing beyond 5 and starts over at 0.
    const siguiente = pendientes.find(linea => lugar(linea) > this.#vista) ?? pendientes[0]
    this.#vista = siguiente ? lugar(siguiente) : -1
    return siguiente
  }

  /** The receipt that was already made of this invoice. */
  get yaCapturada() {
    return facturasCapturadas().misma(this.documento)
  }

  get mismoFolio() {
    return facturasCapturadas().conFolio(this.documento, this.idProveedor)
  }

  /** What keeps it from being applied, in words. */
  get falta(): string | undefined {
    // The order matters: an invoice already captured is reported first, since mending its lines
    // would be wasted work. Amber lines don't hold anything up, only red ones do.
    if (this.yaCapturada) return 'Esta factura ya se capturó'
    if (!this.lineas.length) return 'No hay líneas para aplicar'
    return this.contar('rojo')
      ? 'Resuelve las líneas en rojo (artículo o cantidad con decimales) o elimínalas'
      : undefined
  }

  /**
   * Finds the line by `uid` in the current array, not by the object the caller holds, which may be
   * outdated after an edit. If the line was removed meanwhile, nothing is changed.
   */
  private cambiar(uid: number, cambio: (linea: LineaPrecarga) => LineaPrecarga) {
    this.lineas = this.lineas.map(linea => (linea.uid === uid ? cambio(linea) : linea))
  }

  escribir({ uid }: LineaPrecarga, campo: CampoLinea, texto: string) {
    this.cambiar(uid, linea => conCampo(linea, campo, texto))
  }

  confirmar({ uid }: LineaPrecarga) {
    this.cambiar(uid, linea => ({ ...linea, confirmada: true }))
  }

  /**
   * `candidatos` comes from the line passed in, everything else from the stored one, so a caller
   * can bring along other candidates. The catalogue's own article is preferred to the candidate
   * given, and a choice made by hand counts as confirmed.
   */
  asignar({ uid, candidatos }: LineaPrecarga, articulo: CandidatoArticulo) {
    const conocido = buscarOpcional('ListaArticulos')?.porNumero(articulo.idArticulo)
    this.cambiar(uid, linea => ({
      ...linea,
      candidatos,
      articulo: conocido ? candidatoDe(conocido) : articulo,
      // What one cost the last time tells whether these are boxes.
      factorConversion: piezasPropuestas(linea, conocido),
      confirmada: true,
    }))
  }

  asignarArticulo(linea: LineaPrecarga, articulo: Articulo | undefined) {
    if (articulo) this.asignar(linea, candidatoDe(articulo))
  }

  /** 1.5 kg were bought of something that was counted in pieces: from now on it has parts. */
  async venderPorPeso(linea: LineaPrecarga) {
    const articulo = buscarOpcional('ListaArticulos')?.porNumero(linea.articulo?.idArticulo ?? 0)
    if (!articulo) return
    // The fiscal unit key decides first, then a printed unit that starts with "k", and last the
    // unit the article already has.
    const unidadMedida =
      medidaDeClave(linea.claveUnidad) ?? (/^k/i.test(linea.unidad) ? 'KG' : articulo.unidadMedida)
    const nuevo = await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo, {
      permiteDecimales: true,
      unidadMedida,
      claveUnidad: seguirClaveUnidad(articulo.claveUnidad, { unidadMedida }),
      usaBascula: seVendePorKilo(unidadMedida) || articulo.usaBascula,
    })
    // Assigned again because the line carries its own copy of the article: with the old one, 1.5
    // pieces would still be red.
    this.asignar(linea, candidatoDe(nuevo))
  }

  /** What is in the hand: its line is right, or it is what one of those without a product stands for. */
  escanear(codigo: string) {
    return escanearArticulo('Artículo recibido', codigo, this.recibir)
  }

  private async recibir(articulo: Articulo) {
    // Only the first line with this article is confirmed, even if the document has it on several.
    const suya = this.lineas.find(linea => linea.articulo?.idArticulo === articulo.idArticulo)
    if (suya) {
      this.confirmar(suya)
      return avisarHecho(`El documento trae ${formatearCantidad(piezas(suya))}`, articulo.nombre)
    }
    const nombre = new Set(igualar(articulo.nombre).split(' '))
    /** How many words of its name the paper has, too. */
    const enComun = ({ descripcion }: LineaPrecarga) =>
      igualar(descripcion)
        .split(' ')
        .filter(palabra => nombre.has(palabra)).length
    // Lines that share most words with the article's name come first; those that share none are
    // still offered, since the supplier may call it something else altogether.
    const desconocidas = this.lineas.filter(linea => !linea.articulo).sort((a, b) => enComun(b) - enComun(a))
    if (!desconocidas.length) return avisoAdvertencia('No viene en el documento', { titulo: articulo.nombre })
    const linea = await elegirOpcion(
      `¿Qué renglón es ${articulo.nombre}?`,
      desconocidas.map(valor => ({
        valor,
        etiqueta: valor.descripcion || valor.codigo,
        detalle: `${formatoCorto(valor.cantidad)} ${valor.unidad.toLowerCase()}`.trim(),
      })),
    )
    if (linea) this.asignarArticulo(linea, articulo)
  }

  quitar({ uid }: LineaPrecarga) {
    this.lineas = this.lineas.filter(linea => linea.uid !== uid)
  }

  /**
   * Credit is taken from the paper only when there was no supplier before, so switching from one
   * to another keeps what the user chose. Matching his names runs in the background, and if it
   * fails the supplier stays chosen.
   */
  elegirProveedor(idProveedor: string) {
    // What the paper says holds from when it is known who is owed.
    if (!this.idProveedor) this.aCredito = this.documento.aCredito === true
    this.idProveedor = idProveedor
    this.aCredito &&= idProveedor !== ''
    void this.reconocerSuyas(idProveedor).catch(() => {})
  }

  /** Nobody knew yet whose names these are: his may be known from before. */
  private async reconocerSuyas(idProveedor: string) {
    const { rfc } = buscarOpcional('ListaProveedores')?.porUuid(idProveedor) ?? {}
    // His aliases are looked up under both his tax number and his UUID. Without a supplier there
    // are none, and the loop changes nothing.
    const suyos = idProveedor ? await aliasProveedores().deProveedor([rfc, idProveedor]) : []
    for (const linea of this.lineas) {
      const alias = linea.confirmada || linea.articulo ? undefined : aliasDe(linea, suyos)
      const articulo = alias && buscarOpcional('ListaArticulos')?.porNumero(alias.idArticulo)
      if (!articulo) continue
      // A number of pieces that somebody typed outranks the one learnt. If the cost then doesn't
      // fit the article, the match is only "media" and the line stays amber for somebody to look
      // at; otherwise it turns green without being confirmed.
      this.cambiar(linea.uid, una => {
        const { factorConversion } = una.factorDicho ? una : alias
        return {
          ...una,
          articulo: candidatoDe(articulo),
          factorConversion,
          confianza: cuestaOtraCosa({ ...una, factorConversion }, articulo) ? 'media' : 'alta',
        }
      })
    }
  }

  cambiarReferencia(texto: string) {
    this.referencia = texto
  }

  cambiarFecha(fecha: Date | undefined) {
    // An emptied date field is ignored, so the last date stays.
    if (fecha) this.fecha = fecha
  }

  cambiarACredito(aCredito: boolean) {
    this.aCredito = aCredito && this.idProveedor !== ''
  }

  cambiarRegistrarConIva(conIva: boolean) {
    // Changes the costs of all lines at once, since they are computed from it, and is remembered
    // as the preference that the next review starts with.
    this.registrarConIva = conIva
    guardarPreferenciaIva(conIva)
  }

  /** Nothing of it is kept. */
  descartar() {
    // Only raises the flag that keeps `alCerrar` from its final save, so it has to be called
    // before that.
    this.#descartada = true
  }

  /**
   * Meant to be read once `falta` is empty: it doesn't check that itself, and lines without an
   * article are silently left out. Unit costs and amounts go out without VAT whatever the setting:
   * 116 recorded with 16 % becomes 100, with the rate beside it. Aliases are taken only from lines
   * that have a code or a description, as there would be nothing to recognise the product by.
   */
  get resultado(): ResultadoRevisionPrecarga {
    const { documento, lineas, idProveedor } = this
    const conArticulo = lineas.flatMap(linea => (linea.articulo ? [{ linea, articulo: linea.articulo }] : []))
    return {
      idProveedor: idProveedor || undefined,
      referencia: this.referencia.trim(),
      fecha: this.fecha,
      aCredito: this.aCredito,
      conIva: this.registrarConIva,
      lineas: conArticulo.map(({ linea, articulo: { idArticulo } }) => ({
        idArticulo,
        cantidad: piezas(linea),
        costoUnitario: this.costo(linea) / (this.registrarConIva ? 1 + tasaDe(linea) : 1),
        iva: tasaDe(linea),
        nota: notaConversion(linea),
        claveProdServ: linea.claveProdServ,
        claveUnidad: linea.claveUnidad,
      })),
      vinculo: {
        folioProveedor: documento.folio,
        uuidCfdi: documento.uuid,
        rfcEmisor: documento.rfcEmisor,
        idsDocumentos: documento.idDocumentos ? [documento.idDocumentos] : [],
        totalDocumento: documento.total,
        retenido: documento.retenido,
        alias: conArticulo
          .filter(({ linea }) => linea.codigo.trim() || linea.descripcion.trim())
          .map(({ linea, articulo: { idArticulo } }) => ({
            codigo: linea.codigo.trim(),
            descripcion: linea.descripcion.trim(),
            idArticulo,
            unidadProveedor: linea.unidadProveedor ?? (linea.unidad || undefined),
            factorConversion: linea.factorConversion,
            unidades: linea.cantidad,
            importe: (piezas(linea) * this.costo(linea)) / (this.registrarConIva ? 1 + tasaDe(linea) : 1),
          })),
      },
    }
  }
}
