/*
 * Shows a vehicle's cover picture in two forms: a small one for list rows and a wide button that
 * opens the image viewer. Both read `portada` from the papers filed under the vehicle's UUID. They
 * differ where there is none: the row falls back to a car icon, the portrait takes no room at all.
 */
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { Imagen } from '#ui/images/Imagen'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { abrirVisorImagen } from '#ui/images/visores'
import { Icono } from '#ui/text/Icono'
import { InsigniaIcono } from '#ui/text/InsigniaIcono'
import type { Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'

/** At the head of a vehicle's row. */
export const FotoUnidad = observer(({ unidad }: { unidad: Unidad }) => {
  const { portada } = papelesDe('flota_unidad', unidad.idUuid)
  return portada ? (
    <MiniaturaArticulo url={portada} lado={34} comoSigno />
  ) : (
    <InsigniaIcono icono="directions_car_outlined" />
  )
})

/** Above what is known of it; a tap shows all of the picture. */
export const RetratoUnidad = observer(({ unidad: { idUuid, nombre } }: { unidad: Unidad }) => {
  const { portada } = papelesDe('flota_unidad', idUuid)
  if (!portada) return null
  const etiqueta = `Ver foto de ${nombre}`
  // The box stays 16:9 whatever the picture's shape, so at its full 420 pixels it is about 236
  // high.
  return (
    <button
      type="button"
      aria-label={etiqueta}
      style={{
        width: '100%',
        maxWidth: 420,
        padding: 0,
        aspectRatio: '16 / 9',
        borderRadius: 12,
        overflow: 'hidden',
      }}
      onClick={() => void abrirVisorImagen({ url: portada, nombre, leyenda: nombre })}
      {...marca('boton', etiqueta)}
    >
      <Imagen
        referencia={portada}
        ajuste="contain"
        etiqueta="RetratoUnidad"
        sustituto={<Icono nombre="broken_image_outlined" tamano={40} />}
      />
    </button>
  )
})
