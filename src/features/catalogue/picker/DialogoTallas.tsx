/*
 * Asks how many pieces there are of each size or colour of one product and hands the counts back
 * when it closes. What is typed is kept as text by the UUID of the size; the counts, their sum and
 * whether the dialog can be accepted are worked out from it on each render. Enter walks through
 * the fields and accepts after the last one, as the button does at any time.
 */
import { styled } from '@mui/material/styles'
import { useRef, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { redondear3 } from '#data/database/valores'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { cifrasLegibles } from '#ui/fields/cifrasLegibles'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { formatearCantidad, leerDinero } from '#ui/text/formato'

const Tabla = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(128px, 1fr))',
  gap: '10px 12px',
  alignItems: 'end',
})

/** So many pieces of each size, by its UUID. */
export type PiezasPorTalla = ReadonlyMap<string, number>

interface PropsTallas {
  articulo: Articulo
  variantes: readonly VarianteProducto[]
  /** So many there should be; one is what a line begins with, and says nothing. */
  esperadas: number
  /**
   * Without `piezas` the dialog was given up. Otherwise the map has at least one size, and those
   * left empty or at zero are missing from it.
   */
  cerrar: (piezas?: PiezasPorTalla) => void
}

/** All sizes and colours of a product at once, to write down how many there are of each. */
export function DialogoTallas({ articulo, variantes, esperadas, cerrar }: PropsTallas) {
  // Text and not numbers, so that a field shows just what was typed, even half a number.
  const [escritas, setEscritas] = useState<Readonly<Record<string, string>>>({})
  const campos = useRef<HTMLDivElement>(null)
  const piezas = new Map(
    variantes.flatMap(({ idUuid }): [string, number][] => {
      // Empty or unreadable text counts as zero and is left out: "2", "" and "0" give a map with
      // one entry.
      const cuantas = leerDinero(escritas[idUuid] ?? '') ?? 0
      return cuantas > 0 ? [[idUuid, cuantas]] : []
    }),
  )
  // Decimal pieces don't add up exactly: 0.1 + 0.2 would be shown from 0.30000000000000004.
  const suma = redondear3([...piezas.values()].reduce((total, cuantas) => total + cuantas, 0))
  // The button is disabled without pieces, but Enter gets here without it and needs the same
  // check.
  const aceptar = () => piezas.size > 0 && cerrar(piezas)
  useAtajos(27, [
    {
      tecla: 'Enter',
      etiqueta: 'Siguiente talla',
      alEscribir: true,
      // Goes to the next field while there is one. After the last it accepts, provided that
      // `cifrasLegibles` agrees to what the fields hold.
      accion: () => enfocarSiguiente(campos.current) || (cifrasLegibles(campos.current) && aceptar()),
    },
  ])
  return (
    <MarcoDialogo
      titulo={articulo.nombre}
      subtitulo={`${formatearCantidad(suma)}${esperadas > 1 ? ` de ${formatearCantidad(esperadas)}` : ''} piezas`}
      icono="palette_outlined"
      ancho={600}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Listo', alPresionar: aceptar, deshabilitada: piezas.size === 0 }}
    >
      <Tabla ref={campos}>
        {variantes.map((variante, i) => (
          <CampoTexto
            key={variante.idUuid}
            etiqueta={detalleVariante(variante.talla, variante.color) || variante.sku}
            pista="0"
            tipo={articulo.permiteDecimales ? 'decimal' : 'entero'}
            autoFocus={i === 0}
            valor={escritas[variante.idUuid] ?? ''}
            alCambiar={texto => setEscritas({ ...escritas, [variante.idUuid]: texto })}
          />
        ))}
      </Tabla>
    </MarcoDialogo>
  )
}
