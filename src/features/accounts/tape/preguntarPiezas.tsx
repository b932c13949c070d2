/*
 * Finds out how many pieces of an article a line stands for and whether they are taken from the
 * stock. For a service the answer is given at once, without asking; for other articles a dialog
 * opens and the promise waits for it. The dialog keeps the typed text, the tick and the error as
 * state, and works out the number of pieces and the stock that would be left anew at each render.
 * An answer goes back only when the check on the main button or on Enter finds nothing wrong.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { redondear6 } from '#data/database/valores'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Casilla } from '#ui/fields/Casilla'
import { cantidadPesada, formatearCantidad, leerDinero } from '#ui/text/formato'
import { salenPiezas } from './articuloDeRenglon'

interface PiezasLigadas {
  readonly piezas: number
  /** They leave the stock with the line; goods that left it before don't. */
  readonly descontar: boolean
}

interface Props {
  articulo: Articulo
  inicial: number
  /** So many come back in the same moment. */
  regresan: number
  /**
   * Called without a value when the user leaves, so whoever asked gets undefined.
   */
  cerrar: (ligadas?: PiezasLigadas) => void
}

/** More than there are would be given out. */
const Queda = styled('span')(({ theme: { palette } }) => ({
  '&[data-falta=true]': { color: palette.error.main, fontWeight: 600 },
}))

function DialogoPiezas({ articulo, inicial, regresan, cerrar }: Props) {
  const [texto, setTexto] = useState(cantidadPesada(inicial))
  const [descontar, setDescontar] = useState(true)
  const [error, setError] = useState('')
  // Text that can't be read counts as 0, which aplicar refuses.
  const piezas = leerDinero(texto) ?? 0
  const aplicar = () => {
    if (piezas <= 0) setError('Escribe cuántas piezas son')
    else if (descontar && !salenPiezas(articulo, piezas))
      setError('Para descontar inventario la cantidad debe ser entera')
    else cerrar({ piezas, descontar })
  }
  const sale = descontar && piezas > 0 ? piezas : 0
  // With 0 in stock, 3 coming back and 2 going out, 1 is left. A result below 0 is shown in red
  // but doesn't stop aplicar, which never looks at it.
  const queda = redondear6(articulo.stock + regresan - sale)
  return (
    <MarcoDialogo
      titulo="Ligar producto"
      subtitulo={articulo.nombre}
      icono="link"
      ancho={420}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Ligar producto', alPresionar: aplicar }}
    >
      <CampoTexto
        etiqueta="Cantidad"
        tipo="decimal"
        valor={texto}
        alCambiar={nuevo => {
          setTexto(nuevo)
          setError('')
        }}
        error={error}
        alEnviar={aplicar}
        autoFocus
      />
      <Casilla
        etiqueta="Descontar del inventario"
        detalle={
          <>
            Stock {formatearCantidad(articulo.stock)}
            {(sale > 0 || regresan > 0) && (
              <Queda data-falta={queda < 0}> → {formatearCantidad(queda)}</Queda>
            )}
          </>
        }
        valor={descontar}
        alCambiar={valor => {
          setDescontar(valor)
          // The message was about the former choice: 1.5 that was refused while ticked may be
          // right once unticked.
          setError('')
        }}
      />
    </MarcoDialogo>
  )
}

/** How many a typed line is about, and whether they leave the stock now. A service has none. */
export const preguntarPiezas = async (
  articulo: Articulo,
  inicial: number,
  regresan = 0,
): Promise<PiezasLigadas | undefined> =>
  articulo.esServicio
    ? { piezas: inicial, descontar: false }
    : abrirDialogo<PiezasLigadas>(
        cerrar => <DialogoPiezas articulo={articulo} inicial={inicial} regresan={regresan} cerrar={cerrar} />,
        'ligar-producto',
      )
