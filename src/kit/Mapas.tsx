/*
 * Shows the place field empty, filled and disabled, each with its value held in state here.
 */
import { useState } from 'react'
import { CampoLugar } from '#ui/maps/CampoLugar'
import type { Lugar } from '#ui/maps/lugar'
import { Muestra } from './Muestra'

export function Mapas() {
  const [vacio, setVacio] = useState<Lugar>()
  // Shared by the editable and the disabled field, so a place picked in the first shows at once in
  // the second. Undefined is allowed so that the place can be cleared.
  const [lugar, setLugar] = useState<Lugar | undefined>({
    latitud: 19.3467,
    longitud: -99.1617,
    etiqueta: 'Coyoacán, Ciudad de México',
  })
  return (
    <Muestra titulo="CampoLugar" columnas>
      <CampoLugar
        valor={vacio}
        alCambiar={setVacio}
        etiqueta="Ubicación destino"
        ayuda="Opcional. Busca o marca el pin para abrir cómo llegar en Maps."
      />
      <CampoLugar valor={lugar} alCambiar={setLugar} etiqueta="Ubicación de la tarea" alto={200} />
      <CampoLugar valor={lugar} alCambiar={setLugar} etiqueta="Solo lectura" deshabilitado />
    </Muestra>
  )
}
