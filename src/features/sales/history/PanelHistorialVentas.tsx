import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { CampoBuscador } from '#ui/campos/CampoBuscador'
import { ListaVirtual } from '#ui/listas/ListaVirtual'
import type { ManejoLista } from '#ui/listas/ManejoLista'
import { TarjetaEstadoVacio } from '#ui/listas/TarjetaEstadoVacio'
import { usePantallaAngosta } from '#ui/pantalla'
import { formatearDinero } from '#ui/textos/formato'
import type { ResumenVenta } from '../DocumentoVenta'
import { mostrarDetalleDocumento } from '../puertas'
import { sumarVentas } from '../ResumenCaja'
import { obtenerHistorialVentas } from './ControladorHistorialVentas'
import { FilaVenta } from './FilaVenta'

const ALTO_DIA = 34

const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: 10,
  minWidth: 0,
  minHeight: 0,
  // The mark of the keyboard is for the sale, not for the heading above it.
  '&& .elemento:has(> .dia)::after': { top: ALTO_DIA },
  '& .cargando': { padding: 32, textAlign: 'center', color: palette.text.secondary },
}))

const Dia = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'end',
  justifyContent: 'space-between',
  gap: 12,
  height: ALTO_DIA,
  padding: '0 14px 6px 6px',
  fontSize: 13.5,
  color: palette.text.secondary,
  '& strong': { color: palette.text.primary },
  '& strong::first-letter': { textTransform: 'uppercase' },
}))

const larga = new Intl.DateTimeFormat('es-MX', { weekday: 'long', day: 'numeric', month: 'long' })
const conAnio = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'long', year: 'numeric' })

function nombreDia(dia: Date): string {
  const hoy = new Date()
  if (dia.toDateString() === hoy.toDateString()) return `Hoy, ${larga.format(dia)}`
  return (dia.getFullYear() === hoy.getFullYear() ? larga : conAnio).format(dia)
}

/** A day, and what was sold on it for those who may know. */
const CabezaDia = observer(({ dia }: { dia: Date }) => {
  const { documentos, total } = sumarVentas(buscar('ListaVentas').delDia(dia))
  return (
    <Dia className="dia">
      <strong>{nombreDia(dia)}</strong>
      {veTodasLasVentas() && (
        <span>{`${documentos} ${documentos === 1 ? 'venta' : 'ventas'} · ${formatearDinero(total)}`}</span>
      )}
    </Dia>
  )
})

const nombreVenta = ({ folio, nombreCliente, total }: ResumenVenta) =>
  `${folio} ${nombreCliente} ${formatearDinero(total)}`

const SinVentas = observer(() => {
  const { busqueda, buscarTexto } = obtenerHistorialVentas()
  const { falla } = buscar('ListaVentas')
  if (falla)
    return <TarjetaEstadoVacio icono="error_outline" titulo="No se pudo leer el historial" mensaje={falla} />
  if (!busqueda.trim())
    return (
      <TarjetaEstadoVacio
        icono="receipt_long_outlined"
        titulo="Aún no hay ventas"
        mensaje="Aquí verás cada venta y cotización de tu negocio."
        textoBoton="Nueva venta"
        iconoBoton="add_shopping_cart"
        alPulsar={() => buscar('EstadoPestanasVentas').irAPestanaShell('crearVenta')}
      />
    )
  return (
    <TarjetaEstadoVacio
      icono="search_off"
      titulo="Sin resultados"
      mensaje={`Ninguna venta coincide con «${busqueda.trim()}».`}
      textoBoton="Limpiar búsqueda"
      alPulsar={() => buscarTexto('')}
    />
  )
})

/** All sales and quotes, newest first. */
export const PanelHistorialVentas = observer(() => {
  const historial = obtenerHistorialVentas()
  const lista = useRef<ManejoLista>(null)
  const angosta = usePantallaAngosta()
  const { cargada, falla } = buscar('ListaVentas')
  return (
    <Marco>
      <CampoBuscador
        valor={historial.busqueda}
        alCambiar={historial.buscarTexto}
        pista="Buscar por folio, cliente, vendedor o importe"
        lista={lista}
        autoFocus={!angosta}
      />
      {!cargada && !falla ? (
        <p className="cargando">Leyendo las ventas…</p>
      ) : (
        <ListaVirtual
          ref={lista}
          etiqueta="Ventas y cotizaciones"
          elementos={historial.renglones}
          clave={({ venta }) => venta.idUuid}
          nombre={({ venta }) => nombreVenta(venta)}
          dibujar={({ venta, dia }) => (
            <>
              {dia && <CabezaDia dia={dia} />}
              <FilaVenta venta={venta} />
            </>
          )}
          alto={60}
          medir
          separacion={6}
          alAbrir={({ venta }) => mostrarDetalleDocumento(venta)}
          reiniciarCon={`${historial.busqueda}|${historial.porFolio}`}
          vacio={<SinVentas />}
        />
      )}
    </Marco>
  )
})
