import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { BotonIcono } from '#ui/BotonIcono'
import { Icono } from '#ui/Icono'
import { porTema } from '#ui/porTema'
import type { Articulo } from './Articulo'
import { imagenesArticulo } from './puertas'

const Marco = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    display: 'grid',
    placeItems: 'center',
    borderRadius: 14,
    overflow: 'hidden',
    backgroundColor: palette.marca.campo,
    color: palette.marca.etiquetaCampo,
    '& img': { width: '100%', height: '100%', objectFit: 'contain', backgroundColor: '#fff' },
    '& .pie': {
      position: 'absolute',
      bottom: 8,
      padding: '2px 10px',
      borderRadius: 20,
      backgroundColor: '#082545cc',
      color: '#fff',
      fontSize: 12,
    },
  })),
)

/** The photos of a product, one at a time. Give it the product's key, so that another one starts at its first. */
export function GaleriaArticulo({ articulo, alto }: { articulo: Articulo; alto: number }) {
  const [indice, setIndice] = useState(0)
  const [rotas, setRotas] = useState<readonly string[]>([])
  const fotos = imagenesArticulo(articulo)
  const foto = fotos[indice]
  const mover = (paso: number) => setIndice((indice + paso + fotos.length) % fotos.length)
  return (
    <Marco style={{ height: foto ? alto : alto / 2 }}>
      {foto && !rotas.includes(foto) ? (
        <img src={foto} alt={articulo.nombre} onError={() => setRotas([...rotas, foto])} />
      ) : (
        <Icono nombre={foto ? 'broken_image_outlined' : 'inventory_2_outlined'} tamano={44} />
      )}
      {fotos.length > 1 && (
        <>
          <span style={{ position: 'absolute', left: 8 }}>
            <BotonIcono
              icono="chevron_left"
              etiqueta="Foto anterior"
              estilo="tonal"
              alPresionar={() => mover(-1)}
            />
          </span>
          <span style={{ position: 'absolute', right: 8 }}>
            <BotonIcono
              icono="chevron_right"
              etiqueta="Foto siguiente"
              estilo="tonal"
              alPresionar={() => mover(1)}
            />
          </span>
          <span className="pie">
            Imagen {indice + 1} de {fotos.length}
          </span>
        </>
      )}
    </Marco>
  )
}
