import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { Boton } from '#ui/campos/Boton'
import { CampoBuscador } from '#ui/campos/CampoBuscador'
import { Casilla } from '#ui/campos/Casilla'
import { mostrarModalPantallaCompleta } from '#ui/dialogos/dialogos'
import { FichaFiltro } from '#ui/listas/FichaFiltro'
import type { EtiquetaArticulo } from '../Articulo'
import { etiquetaDeNodo } from '../taxonomy/clasificar'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { type GrupoFiltro, seccionesEtiquetas } from '../taxonomy/seccionesEtiquetas'
import { numeroDeNodo, obtenerTaxonomia } from '../taxonomy/Taxonomia'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

type Elegidas = ReadonlyMap<number, EtiquetaArticulo>

const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 14,
  alignContent: 'start',
  '& .cabeza': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'end', gap: 8 },
  '& .busqueda': { flex: '1 1 260px' },
  '& .secciones': {
    display: 'grid',
    gap: 14,
    gridTemplateColumns: 'repeat(auto-fill, minmax(min(100%, 340px), 1fr))',
    alignItems: 'start',
  },
  '& section': { padding: '6px 12px 12px', borderRadius: 14, background: palette.background.paper },
  '& h3': { margin: 0, fontSize: 14 },
  '& .linea': { display: 'flex', alignItems: 'center', gap: 4, marginLeft: -9 },
  '& .grupo': { fontSize: 13, fontWeight: 600, color: palette.text.secondary },
  '& .fichas': { display: 'flex', flexWrap: 'wrap', gap: 6 },
  '& .nada': { color: palette.text.secondary },
}))

/** The tags of these, all of them on or off. */
function alternarTodas(elegidas: Elegidas, etiquetas: readonly NodoTaxonomia[]): Elegidas {
  const { arbol } = obtenerTaxonomia()
  const nuevas = new Map(elegidas)
  const todas = etiquetas.every(etiqueta => elegidas.has(numeroDeNodo(etiqueta)))
  for (const etiqueta of etiquetas)
    if (todas) nuevas.delete(numeroDeNodo(etiqueta))
    else nuevas.set(numeroDeNodo(etiqueta), etiquetaDeNodo(etiqueta, arbol))
  return nuevas
}

interface PropsPanel {
  inicial: Elegidas
  departamento?: string
  cerrar: (elegidas?: Elegidas) => void
}

const Panel = observer(({ inicial, departamento, cerrar }: PropsPanel) => {
  const [elegidas, setElegidas] = useState(inicial)
  const [texto, setTexto] = useState('')
  const secciones = seccionesEtiquetas(obtenerTaxonomia().arbol, { departamento, texto })
  const casilla = (nombre: string, etiquetas: readonly NodoTaxonomia[]) => {
    const cuantas = etiquetas.filter(etiqueta => elegidas.has(numeroDeNodo(etiqueta))).length
    return (
      <Casilla
        solo
        etiqueta={`Todas las de ${nombre}`}
        valor={cuantas === etiquetas.length}
        parcial={cuantas > 0 && cuantas < etiquetas.length}
        alCambiar={() => setElegidas(alternarTodas(elegidas, etiquetas))}
      />
    )
  }
  const dibujarGrupo = ({ clave, titulo, etiquetas }: GrupoFiltro) => (
    <div key={clave}>
      <div className="linea">
        {casilla(titulo, etiquetas)}
        <span className="grupo">{titulo}</span>
      </div>
      <div className="fichas">
        {etiquetas.map(etiqueta => (
          <FichaFiltro
            key={etiqueta.idUuid}
            etiqueta={etiqueta.nombre}
            activo={elegidas.has(numeroDeNodo(etiqueta))}
            alCambiar={() => setElegidas(alternarTodas(elegidas, [etiqueta]))}
          />
        ))}
      </div>
    </div>
  )
  return (
    <div style={{ padding: 12, display: 'grid', gap: 12, overflowY: 'auto' }}>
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
            alPresionar={() => cerrar(elegidas)}
          />
        </div>
        {secciones.length === 0 && (
          <p className="nada">
            {texto.trim()
              ? `No hay etiquetas que coincidan con «${texto.trim()}».`
              : 'No hay etiquetas disponibles para este filtro.'}
          </p>
        )}
        <div className="secciones">
          {secciones.map(({ clave, titulo, grupos }) => (
            <section key={clave} aria-label={titulo}>
              <div className="linea">
                {casilla(
                  titulo,
                  grupos.flatMap(grupo => grupo.etiquetas),
                )}
                <h3>{titulo}</h3>
              </div>
              {grupos.map(dibujarGrupo)}
            </section>
          ))}
        </div>
      </Marco>
    </div>
  )
})

/** Opens all tags of the catalogue, to narrow the list by some of them. */
export const FiltroEtiquetas = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const { etiquetas, nombreDepartamento } = lista
  const { arbol, cargada } = obtenerTaxonomia()
  if (!cargada || (etiquetas.size === 0 && seccionesEtiquetas(arbol).length === 0)) return null
  const abrir = async () => {
    const elegidas = await mostrarModalPantallaCompleta<Elegidas>(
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
