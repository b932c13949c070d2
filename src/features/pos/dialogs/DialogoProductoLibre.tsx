import { useRef, useState } from 'react'
import { CampoTexto } from '#ui/campos/CampoTexto'
import { mostrarCampoInvalido } from '#ui/campos/mostrarCampoInvalido'
import { avisoValidacion } from '#ui/dialogos/avisos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { formatearDinero, leerDinero } from '#ui/textos/formato'

export interface ProductoLibre {
  readonly descripcion: string
  readonly cantidad: number
  readonly precioUnitario: number
}

type Campo = 'concepto' | 'cantidad' | 'precio'
const VACIO: Record<Campo, string> = { concepto: '', cantidad: '1', precio: '0' }

/** The product, or the first field that is wrong and why. */
export function leerProductoLibre(textos: Record<Campo, string>): ProductoLibre | [Campo, string] {
  const descripcion = textos.concepto.trim().toUpperCase()
  const cantidad = leerDinero(textos.cantidad)
  const precioUnitario = leerDinero(textos.precio)
  if (!descripcion) return ['concepto', 'Escribe el concepto del producto']
  if (descripcion.length > 600) return ['concepto', 'Máximo 600 caracteres']
  if (cantidad === undefined || cantidad <= 0) return ['cantidad', 'Cantidad inválida']
  if (precioUnitario === undefined || precioUnitario < 0) return ['precio', 'Precio inválido']
  return { descripcion, cantidad, precioUnitario }
}

interface PropsProductoLibre {
  /** What the customer pays for something at that price. */
  conIva: (precio: number) => number
  cerrar: (producto?: ProductoLibre) => void
}

/** A line for the document that is no article of the catalogue. */
export function DialogoProductoLibre({ conIva, cerrar }: PropsProductoLibre) {
  const [textos, setTextos] = useState(VACIO)
  const [error, setError] = useState<[Campo, string]>()
  const marco = useRef<HTMLDivElement>(null)

  const campo = (clave: Campo) => ({
    valor: textos[clave],
    alCambiar: (texto: string) => {
      setTextos({ ...textos, [clave]: texto })
      if (error?.[0] === clave) setError(undefined)
    },
    error: error?.[0] === clave ? error[1] : undefined,
  })
  const agregar = async () => {
    // Enter behind the words leads to the price; only a price that was looked at may be nothing.
    const precio = marco.current?.querySelector<HTMLInputElement>('[data-campo=precio] input')
    if (textos.concepto.trim() && textos.precio === VACIO.precio && document.activeElement !== precio)
      return precio?.focus()
    const leido = leerProductoLibre(textos)
    if (!Array.isArray(leido)) return cerrar(leido as ProductoLibre)
    setError(leido as [Campo, string])
    await avisoValidacion(leido[1])
    mostrarCampoInvalido(leido[0])
  }

  return (
    <MarcoDialogo
      titulo="Producto libre"
      subtitulo="Se agrega al documento sin catálogo ni inventario, como un renglón de la cinta."
      icono="edit_note_rounded"
      ancho={460}
      hoja
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Agregar', alPresionar: agregar }}
    >
      <div ref={marco} style={{ display: 'grid', gap: 12, gridTemplateColumns: '1fr 1fr' }}>
        <div style={{ gridColumn: '1 / -1' }} data-campo="concepto">
          <CampoTexto
            {...campo('concepto')}
            etiqueta="Concepto / descripción"
            pista="Concepto"
            mayusculas="todas"
            autoFocus
          />
        </div>
        <div data-campo="cantidad">
          <CampoTexto {...campo('cantidad')} etiqueta="Cantidad" tipo="decimal" negativos />
        </div>
        <div data-campo="precio">
          <CampoTexto
            {...campo('precio')}
            etiqueta="Precio unitario"
            tipo="dinero"
            negativos
            ayuda={conIva(1) > 1 && `Con IVA: ${formatearDinero(conIva(leerDinero(textos.precio) ?? 0))}`}
          />
        </div>
      </div>
    </MarcoDialogo>
  )
}
