import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { usePantallaAncha } from '#ui/pantalla'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { seccionesEtiquetas } from '../taxonomy/seccionesEtiquetas'
import { ArbolFiltroEtiquetas, DepartamentoDeEtiquetas, type EtiquetasElegidas } from './ArbolFiltroEtiquetas'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const Marco = styled('div')({
  padding: 12,
  display: 'grid',
  gap: 14,
  alignContent: 'start',
  overflowY: 'auto',
  '& .cabeza': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'end', gap: 8 },
  '& .busqueda': { flex: '1 1 260px' },
})

interface PropsPanel {
  inicial: EtiquetasElegidas
  departamento?: string
  cerrar: (elegidas?: EtiquetasElegidas) => void
}

const Panel = observer(({ inicial, departamento, cerrar }: PropsPanel) => {
  const [elegidas, setElegidas] = useState(inicial)
  const [texto, setTexto] = useState('')
  const iguales = elegidas.size === inicial.size && [...elegidas.keys()].every(numero => inicial.has(numero))
  return (
    <Marco>
      <div className="cabeza">
        <div className="busqueda">
          <CampoBuscador valor={texto} alCambiar={setTexto} pista="Buscar etiqueta…" compacto autoFocus />
        </div>
        <Boton
          variante="texto"
          etiqueta="Limpiar"
          deshabilitado={elegidas.size === 0}
          alPresionar={() => setElegidas(new Map())}
        />
        <Boton
          variante="relleno"
          icono="check"
          etiqueta={elegidas.size ? `Aplicar filtros (${elegidas.size})` : 'Aplicar filtros'}
          deshabilitado={iguales}
          alPresionar={() => cerrar(elegidas)}
        />
      </div>
      <DepartamentoDeEtiquetas nombre={departamento} />
      <ArbolFiltroEtiquetas
        elegidas={elegidas}
        alCambiar={setElegidas}
        departamento={departamento}
        texto={texto}
      />
    </Marco>
  )
})

/** Opens all tags of the catalogue, to narrow the list by some of them: beside it where there is room. */
export const FiltroEtiquetas = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const { etiquetas, nombreDepartamento } = lista
  const { arbol, cargada } = obtenerListaTaxonomia()
  const ancha = usePantallaAncha()
  if (!cargada || (etiquetas.size === 0 && seccionesEtiquetas(arbol).length === 0)) return null
  const abrir = async () => {
    if (ancha) return lista.alternarMenuEtiquetas()
    const elegidas = await mostrarModalPantallaCompleta<EtiquetasElegidas>(
      'Filtros por etiqueta',
      cerrar => <Panel inicial={etiquetas} departamento={nombreDepartamento} cerrar={cerrar} />,
      { icono: 'sell_outlined' },
    )
    if (elegidas) lista.fijarEtiquetas(elegidas)
  }
  return (
    <FichaFiltro
      etiqueta="Etiquetas"
      icono="sell_outlined"
      cuenta={etiquetas.size || undefined}
      activo={etiquetas.size > 0}
      alCambiar={abrir}
    />
  )
})
