/*
 * Shows each state of a document with its colour and lets the user change one or restore them all.
 * The table ESTADOS drives everything: its setting names are used to read the colours, to store
 * the chosen one and to clear them. The rows read PreferenciasApp while rendering, so a stored
 * colour comes back to the list from there and not from the dialog.
 */
import { observer } from 'mobx-react-lite'
import { colorCss } from '#data/settings/colorArgb'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar } from '#ui/dialogs/dialogos'
import { Seccion } from '#ui/pages/Seccion'
import { InsigniaIcono } from '#ui/text/InsigniaIcono'
import { FilaOpcion } from '../FilaOpcion'
import { DialogoColor, nombreDeColor } from './DialogoColor'

// biome-ignore format: a table
const ESTADOS = [
  { ajuste: 'colorCotizacion', titulo: 'Cotización', icono: 'description_outlined', dialogo: 'Color tarjeta: cotización' },
  { ajuste: 'colorVentaCredito', titulo: 'Venta a crédito', icono: 'credit_card_outlined', dialogo: 'Color tarjeta: venta a crédito' },
  { ajuste: 'colorVentaContado', titulo: 'Pagada / contado', icono: 'payments_outlined', dialogo: 'Color tarjeta: pagada / contado' },
  { ajuste: 'colorVentaFacturada', titulo: 'Venta con factura (CFDI)', icono: 'receipt_long_outlined', dialogo: 'Color tarjeta: venta facturada' },
  { ajuste: 'colorCancelada', titulo: 'Cancelada', icono: 'block_outlined', dialogo: 'Color tarjeta: documento cancelado' },
  { ajuste: 'colorFacturaCancelada', titulo: 'Factura cancelada (CFDI)', icono: 'receipt_long', dialogo: 'Color tarjeta: factura CFDI cancelada' },
  { ajuste: 'colorUnida', titulo: 'Unida', icono: 'merge_type_outlined', dialogo: 'Color tarjeta: documento unido' },
] as const

/**
 * One function does for all rows, as the row brings the name of its setting; the table being
 * constant, the compiler knows these names as keys of the settings.
 */
async function elegirColor({ ajuste, dialogo }: (typeof ESTADOS)[number]) {
  const preferencias = buscar('PreferenciasApp')
  const elegido = await abrirDialogo<number>(cerrar => (
    <DialogoColor titulo={dialogo} inicial={preferencias[ajuste]} cerrar={cerrar} />
  ))
  // Compared with undefined on purpose: a colour is a number, and a plain truth test would take 0
  // for a dialog closed without choosing.
  if (elegido !== undefined) await preferencias.cambiar({ [ajuste]: elegido })
}

async function restaurar() {
  // The number seven is written out here, and the colours are listed by name in the row that calls
  // this: both have to change along with ESTADOS.
  const si = await confirmar('Restaurar colores', 'Los siete estados vuelven a su color de fábrica.', {
    confirmar: 'Restaurar',
  })
  // Nothing has been written up to here, so refusing leaves the colours as they were.
  if (!si) return
  // A setting without a value takes its default.
  await buscar('PreferenciasApp').cambiar(
    Object.fromEntries(ESTADOS.map(({ ajuste }) => [ajuste, undefined])),
  )
  // Comes after the awaited change, so a failed one is not announced as done.
  mostrarAviso('Configuración de ventas', 'Colores del historial restaurados')
}

/** The colour by which each kind of document is known in the history. */
export const SeccionColoresHistorial = observer(() => {
  // Looked up inside the observer, where the reads of the colours are tracked.
  const preferencias = buscar('PreferenciasApp')
  return (
    <Seccion
      titulo="Historial de ventas (colores de tarjeta)"
      icono="palette_outlined"
      subtitulo="Personaliza cómo se distingue cada estado en tu historial."
    >
      <div>
        {ESTADOS.map(estado => (
          <FilaOpcion
            key={estado.ajuste}
            inicio={<InsigniaIcono icono={estado.icono} color={colorCss(preferencias[estado.ajuste])} />}
            titulo={estado.titulo}
            detalle={nombreDeColor(preferencias[estado.ajuste])}
            alPresionar={() => elegirColor(estado)}
          />
        ))}
        <FilaOpcion
          inicio={<InsigniaIcono icono="restore_outlined" />}
          titulo="Restaurar colores por defecto"
          detalle="Gris cotización, rosa crédito, verde sólido pagada, amarillo CFDI, rojo cancelada, morado factura cancelada, verde claro unida"
          alPresionar={restaurar}
        />
      </div>
    </Seccion>
  )
})
