import { useState } from 'react'
import { redondear2 } from '#data/database/valores'
import { nombreLineaConDetalle } from '#features/documents/textos'
import { IVA_GENERAL } from '#features/sales/totales'
import { buscar } from '#registry'
import { CampoTexto } from '#ui/campos/CampoTexto'
import { Interruptor } from '#ui/campos/Interruptor'
import { avisoValidacion, mostrarAviso } from '#ui/dialogos/avisos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/textos/formato'
import { articuloDeLinea } from '../articuloDeLinea'
import type { LineasVenta } from '../LineasVenta'
import type { LineaAbierta } from '../lineas'
import { precioPorCantidad } from '../precios'

interface PropsPrecio {
  lineas: LineasVenta
  linea: LineaAbierta
  cerrar: () => void
}

const sinIva = (precio: number) => redondear2(precio / (1 + IVA_GENERAL / 100))

/** The unit price in this document; the catalogue keeps its own. */
export function DialogoPrecioLinea({ lineas, linea, cerrar }: PropsPrecio) {
  const [texto, setTexto] = useState(linea.precioUnitario.toFixed(2))
  const [traeIva, setTraeIva] = useState(false)
  const [error, setError] = useState<string>()

  const articulo = articuloDeLinea(linea)
  const { precioVenta = 0, precioMayoreo = 0, cantidadMinMayoreo = 0 } = articulo ?? {}
  const establecido = articulo && precioPorCantidad(articulo, linea.cantidad).precio
  const escrito = leerDinero(texto)
  const notas = [
    precioVenta > 0 && `Precio de lista: ${formatearDinero(precioVenta)}`,
    precioMayoreo > 0 &&
      cantidadMinMayoreo > 0 &&
      `Mayoreo desde ${formatearCantidad(cantidadMinMayoreo)}: ${formatearDinero(precioMayoreo)}`,
    establecido !== undefined &&
      Math.abs(establecido - precioVenta) > 0.009 &&
      `Establecido para esta cantidad: ${formatearDinero(establecido)}`,
  ].filter(nota => typeof nota === 'string')

  const restaurar = () => {
    if (establecido === undefined) {
      mostrarAviso('Catálogo', 'No se encontró precio de catálogo para esta línea')
      return
    }
    setTexto(establecido.toFixed(2))
    setTraeIva(false)
  }
  const guardar = async () => {
    const falta =
      escrito === undefined
        ? 'Ingresa un costo válido'
        : escrito <= 0
          ? 'El costo debe ser mayor a 0'
          : undefined
    setError(falta)
    if (falta) return avisoValidacion(falta)
    if (await lineas.cambiarPrecio(linea, traeIva ? sinIva(escrito!) : escrito!)) cerrar()
  }

  return (
    <MarcoDialogo
      titulo="Costo en este documento"
      subtitulo={`Artículo: ${nombreLineaConDetalle(linea)}`}
      cerrar={cerrar}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
      otras={[{ etiqueta: 'Restaurar catálogo', alPresionar: restaurar }]}
    >
      <div style={{ display: 'grid', gap: 10 }}>
        {notas.map(nota => (
          <span key={nota}>{nota}</span>
        ))}
        <CampoTexto
          tipo="dinero"
          etiqueta="Costo unitario"
          valor={texto}
          alCambiar={nuevo => {
            setTexto(nuevo)
            setError(undefined)
          }}
          error={error}
          ayuda={
            traeIva && escrito !== undefined
              ? `Se guarda ${formatearDinero(sinIva(escrito))} sin IVA`
              : undefined
          }
          autoFocus
        />
        <Interruptor
          etiqueta="c/IVA"
          detalle={traeIva ? 'Incluye IVA: se guarda sin IVA' : 'Toca si el precio ya trae IVA'}
          valor={traeIva}
          alCambiar={setTraeIva}
        />
        <small>
          {buscar('PreferenciasApp').permitirPrecioMenorCatalogo
            ? 'Afecta solo esta venta/cotización.'
            : 'No se permite bajar del precio del producto. Afecta solo esta venta/cotización.'}
        </small>
      </div>
    </MarcoDialogo>
  )
}
