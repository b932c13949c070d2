import { Desplegable } from '#ui/fields/Desplegable'
import { aVelocidad, partirDireccion } from '../puertosImpresora'

const VELOCIDADES = [2400, 4800, 9600, 19200, 38400, 57600, 115200].map(valor => ({
  valor,
  etiqueta: String(valor),
}))

interface Props {
  direccion: string
  alCambiar: (direccion: string) => unknown
}

/** How fast a printer on a cable speaks; one that the browser finds has no such thing. */
export function VelocidadPuerto({ direccion, alCambiar }: Props) {
  const { baudios, conCable } = partirDireccion(direccion)
  if (!direccion || !conCable) return null
  return (
    <Desplegable
      etiqueta="Velocidad (baudios)"
      ayuda="Solo para cable serial: cámbiala si salen letras extrañas. Su hoja de autoprueba dice cuál es."
      valor={baudios}
      opciones={VELOCIDADES}
      alCambiar={nueva => alCambiar(aVelocidad(direccion, nueva))}
    />
  )
}
