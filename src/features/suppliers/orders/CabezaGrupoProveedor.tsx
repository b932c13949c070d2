/*
 * Draws the head of one supplier's group in an order: a checkbox for all his lines, the figures,
 * and the actions to send the list or enter the goods. The figures are worked out from `grupo` at
 * each render and nothing is stored here. Ticking goes back through `pedido.marcar`, while
 * entering goods opens another route.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Casilla } from '#ui/fields/Casilla'
import { contar } from '#ui/lists/NombreRegistros'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import {
  compartirPedidoEnTxt,
  enviarPedidoPorCorreo,
  enviarPedidoPorWhatsApp,
  guardarPedidoEnTxt,
} from './enviarPedido'
import { contarMarcadas, costoEstimado, type GrupoProveedorPedido } from './grupos'

const Cabeza = styled('header')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    padding: '2px 4px',
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    '& > div': { flex: '1 1 0', minWidth: 0, fontSize: 13 },
    '& h2': { margin: 0, fontSize: 15 },
  })),
)

interface PropsGrupo {
  grupo: GrupoProveedorPedido
  pedido: ControladorPedidoProveedor
}

/** What one supplier is asked for, and the ways to ask him. */
export const CabezaGrupoProveedor = observer(({ grupo, pedido }: PropsGrupo) => {
  const { idProveedor, nombre, lineas } = grupo
  // Drives the checkbox: of 4 lines, 0 ticked leaves it empty, 1 to 3 make it partial and 4 fill
  // it.
  const marcadas = contarMarcadas(lineas)
  // Shared by all four ways of sending, so each gets the same lines, ticked or not.
  const envio = { pedido: pedido.pedido, lineas, grupo }
  // The second figure adds up quantities, not lines: 5 and 3 give 8. Where the cost may not be
  // seen its entry is `false`, and the filter below drops it together with its separator.
  const datos = [
    `${marcadas}/${lineas.length} palomeados`,
    contar(
      lineas.reduce((suma, { cantidad }) => suma + cantidad, 0),
      ['pza', 'pzas'],
    ),
    seVeCosto() && formatearDinero(costoEstimado(lineas)),
  ]
  // Under it may stand only codes that nobody knows yet.
  const hay = lineas.length > 0
  // Decides on both the button and the menu entry for entering goods, so they appear or vanish
  // together.
  const seIngresa = hay && paginaLista('/ingreso-mercancia')
  // Hands over identifiers only, not the lines; for the group without a supplier the second one is
  // empty.
  const ingresar = () =>
    abrirRuta('/ingreso-mercancia', {
      consulta: { pedido: pedido.pedido.idUuid, proveedor: idProveedor },
    })
  // The checkbox's handler goes by the count and not by the box's new value: with 2 of 5 ticked a
  // click ticks all, and with 5 of 5 it takes all the ticks back.
  return (
    <Cabeza>
      <Casilla
        solo
        etiqueta={`Todo lo de ${nombre}`}
        valor={hay && marcadas === lineas.length}
        parcial={marcadas > 0 && marcadas < lineas.length}
        deshabilitado={!hay}
        alCambiar={() => pedido.marcar(lineas, marcadas < lineas.length)}
      />
      <div>
        <h2>{nombre}</h2>
        {hay && datos.filter(Boolean).join(' · ')}
      </div>
      {seIngresa && <BotonIcono icono="move_to_inbox" etiqueta="Ingresar mercancía" alPresionar={ingresar} />}
      <BotonIcono
        icono="description_outlined"
        etiqueta="TXT de este proveedor"
        alPresionar={() => guardarPedidoEnTxt(envio)}
      />
      <MenuMasOpciones
        icono="share"
        etiqueta="Compartir / ingresar"
        opciones={[
          { icono: 'chat', etiqueta: 'WhatsApp', alPresionar: () => enviarPedidoPorWhatsApp(envio) },
          {
            icono: 'upload_file',
            etiqueta: 'Compartir archivo TXT',
            alPresionar: () => compartirPedidoEnTxt(envio),
          },
          {
            icono: 'mail_outline',
            etiqueta: 'Enviar por correo',
            alPresionar: () => enviarPedidoPorCorreo(envio),
          },
          seIngresa && {
            icono: 'move_to_inbox',
            etiqueta: 'Ingresar mercancía',
            separadorAntes: true,
            alPresionar: ingresar,
          },
        ]}
      />
    </Cabeza>
  )
})
