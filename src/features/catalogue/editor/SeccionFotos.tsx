/*
 * Shows a product's photos as a strip of numbered slots, with one empty slot at the end while
 * there is room. Tapping a photo replaces it, tapping the empty slot adds more, and each photo can
 * be taken out. Every change builds a new list and hands it to the form through poner, so the list
 * being shown is not altered in place.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { AppPhotoSlot } from '#ui/images/AppPhotoSlot'
import { Seccion } from '#ui/pages/Seccion'
import type { FotoArticulo } from './DatosArticulo'
import type { EditorArticulo } from './EditorArticulo'
import { elegirFotos, MAXIMO_FOTOS } from './fotosArticulo'

/**
 * Up to 600 px wide the slots stay in one row that scrolls sideways. Without flexShrink 0 they
 * would be squeezed to fit instead.
 */
const Tira = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  gap: 10,
  '& > *': { flexShrink: 0 },
  '@media (max-width: 600px)': { flexWrap: 'nowrap', overflowX: 'auto', padding: 2 },
})

const Ayuda = styled('small')(({ theme: { palette } }) => ({ fontSize: 13, color: palette.text.secondary }))

/** Up to twenty; the first one stands for the product. */
export const SeccionFotos = observer(({ editor: { formulario: f } }: { editor: EditorArticulo }) => {
  const { fotos, esServicio } = f.datos
  const poner = (nuevas: readonly FotoArticulo[]) => f.cambiar('fotos', nuevas)
  const agregar = async () => {
    // Asks only for what still fits: with 18 of twenty taken, for 2.
    const nuevas = await elegirFotos(MAXIMO_FOTOS - fotos.length)
    // The list is read from the form again, because the one from the render may be out of date
    // once the choice is made. Choosing nothing leaves the form untouched.
    if (nuevas.length) poner([...f.datos.fotos, ...nuevas])
  }
  const cambiar = async (foto: FotoArticulo) => {
    const [nueva] = await elegirFotos(1)
    // The new photo takes the old one's place, so replacing the first keeps it first. If the old
    // one was removed meanwhile, no url matches and the list keeps its photos.
    if (nueva) poner(f.datos.fotos.map(otra => (otra.url === foto.url ? nueva : otra)))
  }
  return (
    <Seccion
      titulo={esServicio ? 'Fotos del servicio' : 'Fotos del producto'}
      icono="photo_library_outlined"
      accesorio={`${fotos.length}/${MAXIMO_FOTOS}`}
    >
      <Tira>
        {fotos.map((foto, i) => (
          <AppPhotoSlot
            key={foto.url}
            numero={i + 1}
            remota={foto.url}
            alTocar={() => cambiar(foto)}
            alQuitar={() => poner(f.datos.fotos.filter(otra => otra.url !== foto.url))}
          />
        ))}
        {fotos.length < MAXIMO_FOTOS && <AppPhotoSlot numero={fotos.length + 1} alTocar={agregar} />}
      </Tira>
      {fotos.length === 0 && <Ayuda>JPG, PNG, WebP o AVIF. Si pesa más de 1 MB se guarda a 1600 px.</Ayuda>}
    </Seccion>
  )
})
