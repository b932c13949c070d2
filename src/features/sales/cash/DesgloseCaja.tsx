import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { type AbonoCobrado, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { textoFormaPago } from '#business/document/cobros'
import { type ResumenVenta, seDebe } from '#business/document/DocumentoVenta'
import { nombreMovimiento } from '#business/document/textosDocumento'
import { redondear2 } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { ANCHO_MAXIMO, ANCHO_PAGINA } from '#ui/pantalla'
import { formatearDinero, formatearHora } from '#ui/text/formato'
import { formaDePago } from '../history/textosHistorial'
import { mostrarDetalleDocumento } from '../puertas'
import { CajaPorUsuario } from './CajaPorUsuario'
import { nombreUsuarioCaja } from './CorteCaja'
import { FilasCaja, Tocable } from './FilasCaja'
import { type DeQuien, movimientosDe } from './porUsuario'
import { cuenta, resumirCaja } from './ResumenCaja'
import { type RenglonCaja, renglonesCaja } from './renglonesCaja'
import { TablaRenglones } from './TablaRenglones'
import { textoDesde } from './TarjetaCaja'

const Area = styled('div')({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > div': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 14,
    maxWidth: ANCHO_MAXIMO,
    margin: '0 auto',
    padding: 14,
  },
  '& .columna': {
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 14,
    alignContent: 'start',
    minWidth: 0,
  },
  '& .filas': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 4, gridAutoRows: 46 },
  '& .fila': {
    display: 'block',
    width: '100%',
    height: '100%',
    textAlign: 'start',
    borderRadius: 10,
    font: 'inherit',
  },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    '& > div': { gridTemplateColumns: 'minmax(0, 2fr) minmax(0, 3fr)' },
  },
})

const FilaDocumento = ({ venta }: { venta: ResumenVenta }) => (
  <Tocable nombre={`Folio ${venta.folio}`} alTocar={() => mostrarDetalleDocumento(venta)}>
    <FilaLista
      titulo={`Folio ${venta.folio}`}
      datos={[
        venta.nombreCliente || 'PUBLICO GENERAL',
        textoFormaPago(venta),
        formatearHora(venta.fechaDocumento),
      ]}
      cifra={formatearDinero(venta.total)}
      estado={seDebe(venta) && `Saldo ${formatearDinero(venta.saldoPendiente)}`}
      tono="aviso"
    />
  </Tocable>
)

function FilaAbono({ pago }: { pago: AbonoCobrado }) {
  const { abono, folioVenta, nombreCliente } = pago
  const titulo = `${nombreMovimiento(abono)} · Folio ${folioVenta}`
  const abrir = () => {
    const venta = buscar('ListaVentas').porUuid(pago.uuidVenta)
    return venta && mostrarDetalleDocumento(venta)
  }
  return (
    <Tocable nombre={titulo} alTocar={abrir}>
      <FilaLista
        titulo={titulo}
        datos={[
          nombreCliente || 'PUBLICO GENERAL',
          textoMetodoPago(abono),
          formatearHora(abono.fechaAbono),
          abono.nota || abono.motivoAjuste,
        ]}
        cifra={formatearDinero(abono.montoAbono || abono.montoDescuento)}
      />
    </Tocable>
  )
}

/** The most first. */
function porFormaDePago(ventas: readonly ResumenVenta[]): RenglonCaja[] {
  const montos = new Map<string, number>()
  for (const venta of ventas) {
    const forma = formaDePago(venta) || 'Sin forma'
    montos.set(forma, redondear2((montos.get(forma) ?? 0) + venta.total))
  }
  return [...montos].map(([etiqueta, monto]) => ({ etiqueta, monto })).sort((a, b) => b.monto - a.monto)
}

/** What the figures of the cash card are made of. */
export const DesgloseCaja = observer(() => {
  const [elegido, setElegido] = useState<DeQuien>()
  const ahora = new Date()
  const caja = buscar('ServicioCaja')
  const todas = veTodasLasVentas()
  const quien = todas ? undefined : buscar('EstadoSesion').usuarioActual
  const { desde, ...todo } = caja.desdeCorte(ahora, { quien })
  const visto = elegido ? movimientosDe(todo, elegido) : todo
  const documentos = visto.ventas.filter(cuenta)
  const abonos = visto.abonos.filter(({ abono }) => !estaAnulado(abono))
  const resumen = resumirCaja(desde, visto)
  const salidas = [
    ...visto.entregas.map(entrega => ({
      clave: entrega.idUuid,
      titulo: `Ent. ${formatearDinero(entrega.montoEntregado)}${entrega.montoReserva > 0.009 ? ` · Res. ${formatearDinero(entrega.montoReserva)}` : ''}`,
      datos: [entrega.detalleReserva, entrega.observaciones, formatearHora(entrega.fecha)],
      monto: entrega.montoEntregado,
      fecha: entrega.fecha,
    })),
    ...visto.movimientos.map(({ idUuid, tipo, categoria, concepto, monto, fecha }) => ({
      clave: idUuid,
      titulo: tipo === 'entrada' ? 'Entrada de efectivo' : `Gasto · ${categoria || concepto}`,
      datos: [concepto !== categoria && concepto, formatearHora(fecha)],
      monto,
      fecha,
    })),
  ].sort((a, b) => Number(b.fecha ?? 0) - Number(a.fecha ?? 0))

  return (
    <Area>
      <div>
        <div className="columna">
          <Seccion
            titulo={
              elegido ? nombreUsuarioCaja({ nombre: '', ...elegido }) : 'Desglose desde el último corte'
            }
            subtitulo={`${textoDesde(desde, ahora)} · ${documentos.length} documento${documentos.length === 1 ? '' : 's'}`}
            icono="point_of_sale"
          >
            <TablaRenglones renglones={renglonesCaja(resumen)} />
            {moduloEnUso('credito') && <small>El crédito no suma al dinero real: aún no está cobrado.</small>}
          </Seccion>
          {documentos.length > 0 && (
            <Seccion
              titulo="Ventas por forma de pago"
              subtitulo={
                elegido
                  ? 'Desglose filtrado del usuario seleccionado.'
                  : 'Desglose de documentos cerrados (incluye crédito).'
              }
              icono="pie_chart_outline"
            >
              <TablaRenglones renglones={porFormaDePago(documentos)} />
            </Seccion>
          )}
          {todas && <CajaPorUsuario gente={caja.porUsuario(ahora)} elegido={elegido} alElegir={setElegido} />}
        </div>
        <div className="columna">
          <Seccion
            titulo={elegido ? 'Documentos del usuario' : 'Documentos desde el último corte'}
            icono="receipt_long_outlined"
          >
            <FilasCaja
              todos={documentos.toReversed()}
              vacio="No hay ventas cerradas desde el último corte."
              dibujar={venta => <FilaDocumento key={venta.idUuid} venta={venta} />}
            />
          </Seccion>
          {abonos.length > 0 && (
            <Seccion
              titulo={elegido ? 'Abonos del usuario' : 'Abonos desde el último corte'}
              subtitulo="Los ajustes de saldo no se suman."
              icono="payments_outlined"
            >
              <FilasCaja
                todos={abonos}
                vacio=""
                dibujar={pago => <FilaAbono key={pago.idUuid} pago={pago} />}
              />
            </Seccion>
          )}
          {salidas.length > 0 && (
            <Seccion titulo="Entregas y gastos" icono="outbox_outlined">
              <FilasCaja
                todos={salidas}
                vacio=""
                dibujar={({ clave, titulo, datos, monto }) => (
                  <FilaLista key={clave} titulo={titulo} datos={datos} cifra={formatearDinero(monto)} />
                )}
              />
            </Seccion>
          )}
        </div>
      </div>
    </Area>
  )
})
