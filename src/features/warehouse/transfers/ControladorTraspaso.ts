import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { costoYSucursal } from '#business/article/costoYSucursal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerRealFlexible } from '#data/database/valores'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { listarSucursales, type Sucursal } from '#data/settings/sucursales'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { confirmarSalida } from '../excedidos'
import { ajusteRegistrado, uuidMovimiento } from '../registrarAjusteStock'

interface DatosTraspaso {
  origen: string
  destino: string
  lineas: readonly Renglon[]
}

/** Goods on their way from one shop of the business to another. */
export class ControladorTraspaso {
  sucursales: readonly Sucursal[] | undefined
  readonly f = new Formulario<DatosTraspaso, string>(
    { origen: '', destino: '', lineas: [] },
    {
      revisar: datos => this.revisar(datos),
      guardar: (datos, uuid) => this.guardar(datos, uuid),
      yaGuardado: ajusteRegistrado,
      alFallar: 'No se pudo traspasar: inténtalo otra vez',
    },
  )
  readonly renglones = new Renglones<Renglon>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
  })

  constructor() {
    makeAutoObservable(this, { f: false, renglones: false, sucursales: observableRef }, { autoBind: true })
  }

  /** With what another page named; what was half done goes on instead. */
  async empezar({ producto = '', origen, destino, cantidad }: Record<string, string>) {
    const [sucursales] = await Promise.all([listarSucursales(), buscar('ListaArticulos').carga])
    const activas = sucursales.filter(({ activa }) => activa)
    const desde = origen ?? activas[0]?.id ?? ''
    const articulo = buscar('ListaArticulos').porUuid(producto)
    runInAction(() => {
      this.sucursales = activas
      const { completar } = this.f
      completar('origen', desde)
      completar('destino', destino ?? activas.find(({ id }) => id !== desde)?.id ?? '')
      if (articulo)
        completar('lineas', [
          {
            clave: nuevoUuid(),
            articulo: articulo.idUuid,
            nombre: articulo.nombre,
            cantidad: leerRealFlexible(cantidad) ?? 1,
          },
        ])
    })
  }

  private revisar({ origen, destino }: DatosTraspaso): Falla<DatosTraspaso> | undefined {
    const falta = (campo: keyof DatosTraspaso, mensaje: string) => ({ campo, mensaje, titulo: 'Traspasos' })
    const { todos, falta: defecto } = this.renglones
    if (!origen || !destino || origen === destino) return falta('destino', 'Elige origen y destino distintos')
    if (!todos.length) return falta('lineas', 'Producto y cantidad válidos')
    if (defecto) return falta('lineas', defecto)
  }

  private async guardar(datos: DatosTraspaso, id: string): Promise<string | undefined> {
    const { origen, destino, lineas } = datos
    if (!(await confirmarSalida(lineas))) return undefined
    return registrarOperacion({
      uuid: id,
      tipo: 'inventario.traspaso',
      descripcion: `Traspaso de ${contar(lineas.length, ['artículo', 'artículos'])}`,
      filas: [
        {
          tabla: 'traspasos',
          id,
          campos: {
            id_sucursal_origen: origen,
            id_sucursal_destino: destino,
            detalle: lineas.map(({ articulo, cantidad }) => ({ id_producto: articulo, cantidad })),
          },
        },
        ...lineas.flatMap((linea, lugar) => this.movimientos(datos, linea, lugar, id)),
      ],
    })
  }

  /** Out of one shop and into the other: the business has as many as before, and the kardex tells where they are. */
  private movimientos({ origen, destino }: DatosTraspaso, linea: Renglon, lugar: number, id: string) {
    const nombre = (uuid: string) => this.sucursales?.find(sucursal => sucursal.id === uuid)?.nombre ?? ''
    const articulo = this.renglones.articuloDe(linea)!
    const pasos = [
      { sucursal: origen, cantidad: -linea.cantidad, nota: `A ${nombre(destino)}` },
      { sucursal: destino, cantidad: linea.cantidad, nota: `De ${nombre(origen)}` },
    ]
    return pasos.map(({ sucursal, cantidad, nota }, paso) => ({
      tabla: 'movimientos_inventario',
      id: uuidMovimiento(id, 2 * lugar + paso),
      campos: {
        id_producto: articulo.idUuid,
        id_variante: linea.variante,
        cantidad,
        motivo: 'TRASPASO',
        nota,
        nombre_usuario: nombreUsuario(),
        fecha_movimiento: isoUtc(),
        ...costoYSucursal(articulo),
        id_sucursal: sucursal,
      },
    }))
  }
}
