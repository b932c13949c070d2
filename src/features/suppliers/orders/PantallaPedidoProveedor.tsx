import LinearProgress from '@mui/material/LinearProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { useRegistro } from '#ui/pages/useRegistro'
import { ANCHO_MAXIMO } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { formatearDinero } from '#ui/text/formato'
import { AgregarAlPedido } from './AgregarAlPedido'
import { AvisoSinSenal } from './AvisoSinSenal'
import { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { editarDatosPedido } from './editarDatosPedido'
import { enviarPedidoPorCorreo, enviarPedidoPorWhatsApp, guardarTxtPedido } from './enviarPedido'
import { estadosPedido } from './estadosPedido'
import { costoEstimado } from './grupos'
import { nombrePedido } from './PedidoProveedor'
import { TarjetaGrupoProveedor } from './TarjetaGrupoProveedor'

const Cuerpo = styled('main')(
  porTema(({ palette }) => ({
    flex: '1 1 0',
    minHeight: 0,
    overflowY: 'auto',
    '& > div': {
      display: 'flex',
      flexDirection: 'column',
      gap: 10,
      maxWidth: ANCHO_MAXIMO,
      margin: '0 auto',
      padding: '8px 16px 16px',
    },
    '& .avance': { display: 'flex', alignItems: 'center', gap: 8, fontVariantNumeric: 'tabular-nums' },
    '& .avance > .barra': { flex: 1, height: 6, borderRadius: 3 },
    '& .nada': { padding: 24, textAlign: 'center', color: palette.text.secondary },
  })),
)
const Pie = styled('footer')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  padding: '6px 16px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.paper,
}))

const Editor = observer(({ uuid }: { uuid: string }) => {
  const c = useControlador('ControladorPedidoProveedor', () => new ControladorPedidoProveedor(uuid))
  const { pedido, lineas, marcadas } = c
  const envio = { pedido, lineas }
  const todas = lineas.length > 0 && marcadas === lineas.length
  return (
    <>
      <EncabezadoPagina
        titulo={nombrePedido(pedido)}
        icono="shopping_cart_checkout"
        acciones={
          <MenuMasOpciones
            opciones={[
              {
                icono: 'edit_outlined',
                etiqueta: 'Editar título y notas',
                alPresionar: () => editarDatosPedido(c),
              },
              {
                icono: 'chat',
                etiqueta: 'Compartir completo por WhatsApp',
                alPresionar: () => enviarPedidoPorWhatsApp(envio),
              },
              {
                icono: 'mail_outline',
                etiqueta: 'Enviar completo por correo',
                alPresionar: () => enviarPedidoPorCorreo(envio),
              },
              ...estadosPedido.acciones(pedido).map((accion, n) => ({ ...accion, separadorAntes: n === 0 })),
            ]}
          />
        }
      />
      <Cuerpo>
        <div>
          {pedido.notas && <div>{pedido.notas}</div>}
          <div className="avance">
            <Casilla
              solo
              etiqueta="Toda la lista"
              valor={todas}
              parcial={marcadas > 0 && !todas}
              deshabilitado={!lineas.length}
              alCambiar={() => c.marcar(lineas, !todas)}
            />
            Toda la lista
            <LinearProgress
              className="barra"
              variant="determinate"
              aria-label="Palomeados"
              value={lineas.length ? (marcadas / lineas.length) * 100 : 0}
            />
            {marcadas}/{lineas.length}
            {pedido.estado !== 'ABIERTO' && (
              <EtiquetaEstado texto={estadosPedido.fila(pedido).estado} activa />
            )}
          </div>
          <AvisoSinSenal idPedido={pedido.idUuid} marcadas={marcadas} />
          {c.editable && <AgregarAlPedido pedido={c} />}
          {!lineas.length && (
            <div className="nada">Busca artículos o usa «Faltantes» para llenar el pedido.</div>
          )}
          {c.grupos.map(grupo => (
            <TarjetaGrupoProveedor key={grupo.idProveedor} grupo={grupo} pedido={c} />
          ))}
        </div>
      </Cuerpo>
      <Pie>
        <b>
          {seVeCosto()
            ? `Costo estimado: ${formatearDinero(costoEstimado(lineas))} sin IVA`
            : `${lineas.length} artículo(s)`}
        </b>
        <Boton
          variante="tonal"
          icono="description_outlined"
          etiqueta="TXT completo"
          deshabilitado={!lineas.length}
          alPresionar={() => guardarTxtPedido(envio)}
        />
      </Pie>
    </>
  )
})

/** One order: what to buy of whom, and what of it is done. */
export default observer(function PantallaPedidoProveedor() {
  const { pedidos, cargados } = buscar('ServicioPedidosProveedor')
  const pedido = useRegistro(pedidos) ?? 'perdido'
  const listo = cargados && buscar('ListaProveedores').cargada
  if (typeof pedido === 'string' || !listo)
    return (
      <PaginaSinRegistro
        titulo="Pedido"
        icono="shopping_cart_checkout"
        estado={typeof pedido === 'string' ? pedido : 'cargando'}
        rutaAlterna="/pedidos-proveedor"
      />
    )
  return <Editor uuid={pedido.idUuid} />
})
