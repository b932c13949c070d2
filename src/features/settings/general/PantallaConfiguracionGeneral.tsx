/*
 * Draws the general settings page from the list that seccionesGenerales returns, split into two
 * columns. Each row goes through Fila, which picks a special component, a link to another page or
 * a plain switch according to the row's key. Most of the work of adding a setting is therefore in
 * that list, and only rows with a control of their own need an entry in PROPIAS.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ComponentType } from 'react'
import type { NombreAjuste } from '#data/settings/ajustes'
import { descargarRecorrido } from '#features/fleet/puertas'
import { type FilaAjustes, seccionesGenerales } from '#features/settings/general/ajustesGenerales'
import { buscar } from '#registry'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Ajuste } from '#ui/pages/Ajuste'
import { abrirLugar } from '#ui/pages/abrirLugar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionNubeEquipo } from '../backup/SeccionNubeEquipo'
import { FilaOpcion } from '../FilaOpcion'
import { SelectorTemaPdf } from '../SelectorTemaPdf'
import { AcercaDe } from './AcercaDe'
import { AvisosRecordatorios } from './AvisosRecordatorios'
import { GpsTelefono } from './GpsTelefono'
import { MapasGuardados } from './MapasGuardados'
import { SinonimosCatalogo } from './SinonimosCatalogo'

/**
 * The values are stored in modoTema just as they are written here.
 */
const TEMAS = [
  { valor: 'system', etiqueta: 'Sistema', icono: 'brightness_auto' },
  { valor: 'light', etiqueta: 'Claro', icono: 'light_mode' },
  { valor: 'dark', etiqueta: 'Oscuro', icono: 'dark_mode' },
] as const

const Tema = observer(() => {
  const preferencias = buscar('PreferenciasApp')
  return (
    <SelectorSegmentos
      etiqueta="Tema"
      valor={preferencias.modoTema}
      opciones={TEMAS}
      alCambiar={modoTema => preferencias.cambiar({ modoTema })}
    />
  )
})

const ConTitulo = styled('div')(({ theme: { palette } }) => ({
  '& > small': { display: 'block', margin: '2px 0 10px', fontSize: 13, color: palette.text.secondary },
}))

const ColoresPdf = ({ titulo, detalle }: FilaAjustes) => (
  <ConTitulo>
    {titulo}
    <small>{detalle}</small>
    <SelectorTemaPdf />
  </ConTitulo>
)

/**
 * Serves two rows: the key 'respaldo' creates a backup, and any other key given to this component
 * restores one.
 */
const Respaldo = (fila: FilaAjustes) => (
  <FilaOpcion
    {...fila}
    alPresionar={async () => {
      // Loaded on the first press, so that opening the page doesn't have to wait for the backup
      // code.
      const acciones = await import('../backup/respaldoPortable')
      return fila.clave === 'respaldo'
        ? acciones.crearRespaldoPortable()
        : acciones.restaurarRespaldoPortable()
    }}
  />
)

const RecorridoGps = (fila: FilaAjustes) => <FilaOpcion {...fila} alPresionar={descargarRecorrido} />

/** Rows that are more than a switch or a way to another page. */
const PROPIAS: Partial<Record<FilaAjustes['clave'], ComponentType<FilaAjustes>>> = {
  modoTema: Tema,
  pdfTema: ColoresPdf,
  agendaTono: AvisosRecordatorios,
  sinonimos: SinonimosCatalogo,
  mapas: MapasGuardados,
  gps: GpsTelefono,
  recorridoGps: RecorridoGps,
  version: AcercaDe,
  respaldo: Respaldo,
  restaurar: Respaldo,
}

/**
 * The order of the cases matters. A row in PROPIAS wins, then a key that begins with "/" is taken
 * as a route, and what remains must be the name of a yes-or-no preference.
 */
const Fila = observer((fila: FilaAjustes) => {
  const { clave, titulo, detalle, icono } = fila
  const Propia = PROPIAS[clave]
  if (Propia) return <Propia {...fila} />
  if (clave.startsWith('/'))
    return (
      <FilaOpcion titulo={titulo} detalle={detalle} icono={icono} alPresionar={() => abrirLugar(clave)} />
    )
  // A setting whose value isn't a boolean needs an entry in PROPIAS: here it would show as off,
  // and a touch would overwrite it with true. The comparison with true also makes a missing value
  // appear as off.
  const preferencias = buscar('PreferenciasApp')
  return (
    <Interruptor
      etiqueta={titulo}
      detalle={detalle}
      valor={preferencias[clave as NombreAjuste] === true}
      alCambiar={valor => preferencias.cambiar({ [clave]: valor })}
    />
  )
})

/** How the program looks on this device, and what it shows and prints. Each control saves itself. */
export default observer(function PantallaConfiguracionGeneral() {
  // Called while rendering, so the list of sections is worked out again on each render. Within a
  // column the sections keep the order of the list, and their titles must differ because they are
  // the React keys.
  const columna = (numero: 1 | 2) =>
    seccionesGenerales()
      .filter(seccion => seccion.columna === numero)
      .map(({ titulo, subtitulo, icono, filas }) => (
        <Seccion key={titulo} titulo={titulo} subtitulo={subtitulo} icono={icono}>
          {filas.map(fila => (
            <Ajuste key={fila.clave} nombre={fila.clave}>
              <Fila {...fila} />
            </Ajuste>
          ))}
        </Seccion>
      ))
  // The cloud section isn't part of the list: it is added by hand and so comes last in the second
  // column.
  return (
    <PaginaColumnas
      titulo="Configuración general"
      icono="tune"
      peso1={11}
      peso2={10}
      columna1={columna(1)}
      columna2={
        <>
          {columna(2)}
          <SeccionNubeEquipo />
        </>
      }
    />
  )
})
