import { makeAutoObservable, reaction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { esVenta } from '#business/document/DocumentoVenta'
import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { hayAjusteGeneral } from '#features/settings/puertas'
import { esAdministrador } from '#nav/access/permisos'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar, obtener } from '#registry'
import { felicitar } from '#ui/dialogs/felicitar'
import { nombresDeInicio } from './articulosSugeridos'

declare module '#registry' {
  interface Servicios {
    PrimerosPasos: PrimerosPasos
  }
}

interface Paso {
  clave: string
  titulo: string
  descripcion: string
  icono: string
  /** Where it is done; a page that isn't there yet leaves the step out. */
  ruta?: string
  /** The row of the general settings where it is done, with the same rule. */
  ajuste?: string
  abrir?: () => unknown
  /** Whether what the shop holds shows that it is done. */
  hecho?: () => boolean
  /** What its owner reads then, unless there is more than the first one already. */
  hito?: string
  cuantos?: () => number
}

/** Loaded when it is wanted: the home screen, where the steps stand, comes first. */
const altaProducto = async () => (await import('#features/catalogue/puertas')).abrirFormularioArticulo()

/** Those that came with the wizard only get their price from him. */
function propios(): readonly Articulo[] {
  const deInicio = nombresDeInicio()
  return buscar('ListaArticulos').todos.filter(
    ({ nombre, precioVenta }) => precioVenta > 0 && !deInicio.has(nombre),
  )
}

const primerosPasos = [
  {
    clave: 'datos_negocio',
    titulo: 'Completa los datos de tu negocio',
    descripcion: 'Nombre y datos que salen en tickets y cotizaciones.',
    icono: 'storefront_outlined',
    ruta: '/datos-empresa',
    hecho: () => buscar('PreferenciasApp').empresaNombre !== NOMBRE_NEGOCIO,
  },
  {
    clave: 'primer_producto',
    titulo: 'Da de alta tu primer producto',
    descripcion: 'Con nombre, precio y existencia; el código de barras es opcional.',
    icono: 'inventory_2_outlined',
    // Behind the form stand those of the starter catalogue, which only lack their price.
    abrir: () => {
      buscar('EstadoPestanasVentas').irAPestanaShell('productos')
      return altaProducto()
    },
    hecho: () => propios().length > 0,
    hito: 'Ya agregaste tu primer artículo.',
    // What another till has added or sold is no praise for this one.
    cuantos: () => propios().filter(({ soloEnEquipo }) => soloEnEquipo).length,
  },
  // Done when a ticket has come out: whoever chooses one may have none yet.
  {
    clave: 'impresora',
    titulo: 'Configura tu impresora de tickets',
    descripcion: 'Opcional: sin impresora el ticket se ve en pantalla.',
    icono: 'print_outlined',
    ruta: '/modulo-impresoras-bluetooth',
  },
  {
    clave: 'primera_venta',
    titulo: 'Haz tu primera venta',
    descripcion: 'Agrega productos al carrito y cobra en efectivo.',
    icono: 'point_of_sale',
    abrir: () => abrirRuta('/crear-venta'),
    hecho: () => buscar('ListaVentas').todos.some(esVenta),
    hito: 'Ya sabes hacer tu primera venta.',
    cuantos: () => buscar('ListaVentas').todos.filter(venta => esVenta(venta) && venta.guardadaAqui).length,
  },
  {
    clave: 'respaldo',
    titulo: 'Guarda un respaldo',
    descripcion: 'Un archivo cifrado con tu contraseña para no perder tu información.',
    icono: 'lock_outlined',
    ruta: '/configuracion-general',
    ajuste: 'respaldo',
  },
] as const satisfies readonly Paso[]

type ClavePaso = (typeof primerosPasos)[number]['clave']

const BASE = 'primeros_pasos.local'
const clavePaso = (paso: string) => `${BASE}.paso.${paso}`

/** What a new business still has to do, until it is done or the owner has seen enough of it. */
export class PrimerosPasos {
  hechos = new Set<string>()
  oculto = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
    this.recargar()
  }

  /** Another business has its own. */
  recargar() {
    const { preferencias } = plataforma()
    this.oculto = preferencias.leer(`${BASE}.oculto`) === true
    this.hechos.clear()
    for (const { clave } of primerosPasos)
      if (preferencias.leer(clavePaso(clave)) === true) this.hechos.add(clave)
  }

  get posibles(): readonly Paso[] {
    return primerosPasos.filter(
      ({ ruta, ajuste }: Paso) => (!ruta || seLeOfrece(ruta)) && (!ajuste || hayAjusteGeneral(ajuste)),
    )
  }

  get pendientes(): readonly Paso[] {
    return this.posibles.filter(({ clave }) => !this.hechos.has(clave))
  }

  get visible(): boolean {
    return !this.oculto && this.pendientes.length > 0 && esAdministrador()
  }

  /** A step once done stays done. */
  marcar(paso: ClavePaso) {
    if (this.hechos.has(paso)) return
    this.hechos.add(paso)
    void plataforma().preferencias.guardar(clavePaso(paso), true)
  }

  ocultar() {
    this.oculto = true
    void plataforma().preferencias.guardar(`${BASE}.oculto`, true)
  }

  /** Done by now, and not marked yet. */
  private get logrados(): readonly (Paso & { clave: ClavePaso })[] {
    if (!this.visible) return []
    const pasos: readonly (Paso & { clave: ClavePaso })[] = primerosPasos
    return pasos.filter(({ clave, hecho }) => !this.hechos.has(clave) && hecho?.())
  }

  /** Marks what gets done, for as long as somebody looks at the steps. */
  seguir() {
    return reaction(
      () => this.logrados,
      logrados => {
        for (const { clave } of logrados) this.marcar(clave)
        const [{ hito, cuantos } = {} as Paso, ...otros] = logrados
        // A shop that has long been at work needs no praise for its first sale.
        if (hito && !otros.length && (cuantos?.() ?? 1) === 1) void felicitar(hito)
      },
      { fireImmediately: true },
    )
  }
}

export const obtenerPrimerosPasos = (): PrimerosPasos => obtener('PrimerosPasos', () => new PrimerosPasos())
