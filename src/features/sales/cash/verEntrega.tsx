import { lugarDe } from '#data/settings/sucursalParaOperar'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import type { CierreCaja } from './ListaCierres'
import { hayDinero } from './renglonesCaja'

/** All that was noted: on a phone its row shows no more than the beginning, and why money was missing comes last. */
export const verEntrega = ({ fecha, persona, sucursal, monto, reserva, nota }: CierreCaja, caja: string) =>
  abrirDialogo<void>(
    cerrar => (
      <MarcoDialogo
        titulo="Dinero entregado"
        subtitulo={[fechaConHora(fecha), persona, lugarDe(sucursal), caja].filter(Boolean).join(' · ')}
        icono="payments_outlined"
        cerrar={() => cerrar()}
      >
        <FilaLista completa titulo="Entregado" cifra={formatearDinero(monto)} />
        {hayDinero(reserva) && (
          <FilaLista completa titulo="Quedó en reserva" cifra={formatearDinero(reserva)} />
        )}
        {nota && <FilaLista completa titulo="Observaciones" datos={[nota]} />}
      </MarcoDialogo>
    ),
    'entrega',
  )
