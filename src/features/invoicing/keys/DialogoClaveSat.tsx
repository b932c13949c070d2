import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { sinConexion } from '#data/sync/MonitorConexion'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FilaLista } from '#ui/lists/FilaLista'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { BusquedaClave } from './BusquedaClave'
import type { CatalogoSat } from './ClavesSat'
import { ListaClaves } from './ListaClaves'

interface PropsDialogo {
  catalogo: CatalogoSat
  inicial: string
  cerrar: (clave?: ClaveSat) => void
}

/** Finds a key of the tax authority by the words that people use for the thing. */
export const DialogoClaveSat = observer(({ catalogo, inicial, cerrar }: PropsDialogo) => {
  const [busqueda] = useState(() => {
    const nueva = new BusquedaClave(catalogo)
    void nueva.buscar(inicial)
    return nueva
  })
  const manejo = useRef<ManejoLista>(null)
  const { texto, claves, falla, ocupada } = busqueda
  return (
    <MarcoDialogo
      titulo={catalogo === 'prodServ' ? 'Clave SAT del producto' : 'Clave SAT de la unidad'}
      icono="receipt_long_outlined"
      ancho={560}
      sinMargen
      cancelar="Cancelar"
      cerrar={() => cerrar()}
    >
      <div style={{ padding: '0 20px 10px' }}>
        <CampoBuscador
          valor={texto}
          alCambiar={busqueda.escribir}
          pista="Buscar 8 dígitos o descripción…"
          lista={manejo}
          ocupado={ocupada}
          autoFocus
        />
      </div>
      <ListaClaves
        ref={manejo}
        claves={claves}
        alElegir={cerrar}
        altoMaximo="min(420px, 55dvh)"
        dibujar={({ clave, descripcion }) => <FilaLista titulo={descripcion || clave} cifra={clave} />}
        vacio={
          <p style={{ padding: '0 20px' }}>
            {!texto.trim() || ocupada
              ? 'Escribe qué es: "refresco", "tornillo", "aceite".'
              : sinConexion()
                ? 'Sin conexión con la nube sólo se encuentran las claves que ya usaste en este equipo.'
                : falla ||
                  'Ninguna clave tiene esas palabras. Prueba con una más general: "refresco", "tornillo".'}
          </p>
        }
      />
    </MarcoDialogo>
  )
})
