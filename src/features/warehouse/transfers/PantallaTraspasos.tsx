import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { mensajeDeError } from '#data/cloud/errores'
import { nuevoUuid } from '#data/database/ids'
import { listarSucursales, type Sucursal } from '#data/settings/sucursales'
import { avisoGuardado, registrarOperacion } from '#data/sync/operaciones'
import { elegirArticulo, elegirEscaneado } from '#features/catalogue/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta, regresar } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, avisoError, avisoValidacion } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { TarjetaArticuloElegido } from '../TarjetaArticuloElegido'

const TITULO = { titulo: 'Traspaso entre sucursales', icono: 'swap_horiz' }
const AVISO = { titulo: 'Traspasos' }

/** Goods on their way from one shop of the business to another. */
class ControladorTraspaso {
  sucursales: readonly Sucursal[] | undefined
  origen: string
  destino: string
  cantidad: string
  enviando = false
  private elegido: string

  constructor({ producto = '', origen = '', destino = '', cantidad = '1' }: Record<string, string>) {
    this.elegido = producto
    this.origen = origen
    this.destino = destino
    this.cantidad = cantidad
    makeAutoObservable(this, { sucursales: observableRef }, { autoBind: true })
    void this.cargar()
  }

  get articulo(): Articulo | undefined {
    return buscar('ListaArticulos').porUuid(this.elegido)
  }

  private async cargar() {
    const activas = (await listarSucursales()).filter(({ activa }) => activa)
    runInAction(() => {
      this.sucursales = activas
      this.origen ||= activas[0]?.id ?? ''
      this.destino ||= activas.find(({ id }) => id !== this.origen)?.id ?? ''
    })
  }

  async elegirArticulo(busqueda?: string) {
    const articulo = await elegirArticulo('Artículo a traspasar', busqueda)
    if (articulo) this.elegir(articulo)
  }

  async escanear(codigo: string) {
    const articulo = await elegirEscaneado('Artículo a traspasar', codigo)
    if (articulo) this.elegir(articulo)
  }

  private elegir({ idUuid }: Articulo) {
    this.elegido = idUuid
  }

  async traspasar() {
    const { articulo, origen, destino } = this
    if (this.enviando) return
    if (!origen || !destino || origen === destino)
      return avisoValidacion('Elige origen y destino distintos', AVISO)
    const cantidad = leerDinero(this.cantidad) ?? 0
    if (!articulo || cantidad <= 0) return avisoValidacion('Producto y cantidad válidos', AVISO)
    this.enviando = true
    try {
      const id = nuevoUuid()
      const detalle = [{ id_producto: articulo.idUuid, cantidad }]
      const campos = { id_sucursal_origen: origen, id_sucursal_destino: destino, detalle }
      await registrarOperacion({
        uuid: id,
        tipo: 'inventario.traspaso',
        descripcion: `Traspaso ${formatearCantidad(cantidad)} ${articulo.nombre}`,
        filas: [{ tabla: 'traspasos', id, campos }],
      })
      avisarHecho(avisoGuardado('inventario.traspaso'), 'Traspasos')
      regresar(undefined, { rutaAlterna: '/menu-almacen' })
    } catch (error) {
      await avisoError(`Rechazado: ${mensajeDeError(error, 'inténtalo otra vez')}`, { ...AVISO, error })
    } finally {
      runInAction(() => {
        this.enviando = false
      })
    }
  }
}

export default observer(function PantallaTraspasos() {
  const { consulta } = useRuta()
  const c = useControlador('ControladorTraspaso', () => new ControladorTraspaso(consulta))
  const elegir = () => c.elegirArticulo()
  useAtajos(
    10,
    [
      { tecla: 'F2', etiqueta: 'Traspasar', accion: c.traspasar },
      { tecla: 'F3', etiqueta: 'Elegir artículo', accion: elegir },
    ],
    { titulo: 'Traspasos', alEscanear: c.escanear },
  )
  if (!c.sucursales) return <PaginaColumnas {...TITULO} columna1={<ListaEsqueleto />} />
  if (c.sucursales.length < 2) {
    const administrar = paginaLista('/sucursales')
      ? { textoBoton: 'Administrar sucursales', alPulsar: () => abrirRuta('/sucursales') }
      : {}
    return (
      <PaginaColumnas
        {...TITULO}
        columna1={
          <TarjetaEstadoVacio
            icono="storefront_outlined"
            titulo="Traspasos"
            mensaje="Necesitas al menos 2 sucursales activas para traspasar."
            {...administrar}
          />
        }
      />
    )
  }
  const opciones = c.sucursales.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))
  return (
    <PaginaColumnas
      {...TITULO}
      introduccion="Mueve existencias de un punto de venta a otro de forma controlada."
      peso1={11}
      peso2={10}
      columna1={
        <Seccion
          titulo="Sucursales"
          icono="storefront_outlined"
          subtitulo="Define el punto de origen y el de destino."
        >
          <Desplegable
            etiqueta="Origen"
            valor={c.origen}
            opciones={opciones}
            alCambiar={id => {
              c.origen = id
            }}
          />
          <Desplegable
            etiqueta="Destino"
            valor={c.destino}
            opciones={opciones}
            alCambiar={id => {
              c.destino = id
            }}
          />
        </Seccion>
      }
      columna2={
        <Seccion titulo="Artículo a traspasar" icono="inventory_2_outlined">
          <TarjetaArticuloElegido articulo={c.articulo} alElegir={elegir} />
          <CampoTexto
            tipo="decimal"
            etiqueta="Cantidad"
            valor={c.cantidad}
            alCambiar={texto => {
              c.cantidad = texto
            }}
            alEnviar={c.traspasar}
          />
          <Boton
            variante="relleno"
            icono="swap_horiz"
            etiqueta="Traspasar"
            ocupado={c.enviando}
            alPresionar={c.traspasar}
          />
        </Seccion>
      }
    />
  )
})
