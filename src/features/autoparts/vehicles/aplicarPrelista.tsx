/*
 * Lets somebody choose vehicles from a preset list of one segment and copies the chosen ones into
 * the shop's catalogue. aplicarPrelista waits for the catalogue, opens the dialog, asks for
 * permission and then has agregarDePrelista write. The dialog and the writing each compare preset
 * and catalogue through buscadorPropios, so what is shown as already there and what is skipped
 * follow one rule. That comparison is a snapshot, which is why the vehicles have to be loaded
 * before it is made.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { avisarHecho } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { Casilla } from '#ui/fields/Casilla'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo, textosVehiculo } from '../textos'
import { claveVehiculo } from './guardarVehiculo'
import { prelistaDe } from './prelistas'
import { SEGMENTOS, type Segmento } from './segmentos'

/**
 * The last child, the count, is pushed to the right. Its digits are of equal width, so that it
 * doesn't jitter while boxes are ticked.
 */
const Controles = styled('div')({
  display: 'flex',
  alignItems: 'center',
  gap: 4,
  padding: '4px 20px 8px',
  '& > :last-child': { marginLeft: 'auto', fontSize: 13.5, fontVariantNumeric: 'tabular-nums' },
})
/**
 * Long names are cut with an ellipsis, since each row of the virtual list has a fixed height.
 */
const Fila = styled('div')({
  height: '100%',
  padding: '0 20px',
  overflow: 'hidden',
  '& .texto, & .detalle': { whiteSpace: 'nowrap', overflow: 'hidden', textOverflow: 'ellipsis' },
})

/** Which vehicles of the program's lists the shop has: an edited one by its UUID, one typed by hand by what it says. */
function buscadorPropios() {
  // Both maps are built once, so that each lookup costs no walk through the catalogue. They don't
  // follow later changes: ask for a new finder after writing.
  const { todos } = obtenerRefacciones().vehiculos
  const porUuid = new Map(todos.map(vehiculo => [vehiculo.idUuid, vehiculo]))
  const porClave = new Map(todos.map(vehiculo => [claveVehiculo(vehiculo), vehiculo]))
  // The UUID goes first, because an edited vehicle may no longer have the key of its preset. The
  // key then catches one that was entered by hand under another UUID.
  return (de: VehiculoCatalogo) => porUuid.get(de.idUuid) ?? porClave.get(claveVehiculo(de))
}

/** Adds those that aren't there; hidden ones come back as they were. Answers how many. */
export async function agregarDePrelista(elegidos: readonly VehiculoCatalogo[]): Promise<number> {
  const { vehiculos } = obtenerRefacciones()
  // Without this wait the finder could be built from a half-loaded catalogue, and vehicles that
  // are there would be taken for missing ones.
  await vehiculos.carga
  const propio = buscadorPropios()
  // Each chosen vehicle becomes one record to write or none. Of three, one missing, one hidden and
  // one visible, the first is added as the preset has it, the second is the shop's own record made
  // visible, and the third drops out: the answer is 2.
  const nuevos = elegidos.flatMap(vehiculo => {
    const suyo = propio(vehiculo)
    return suyo ? (suyo.oculto ? { ...suyo, oculto: false } : []) : vehiculo
  })
  // One write for the whole batch. The shop's own edits survive, as a hidden vehicle is written
  // from its own record and not from the preset.
  await vehiculos.guardarVarios(nuevos)
  return nuevos.length
}

/**
 * cerrar without a value means that nobody chose; with a list, even a short one, it is the choice.
 */
interface PropsSelector {
  segmento: Segmento
  cerrar: (elegidos?: readonly VehiculoCatalogo[]) => void
}

/** Its vehicles, those marked that the shop hasn't got. */
function abrirPrelista(segmento: Segmento) {
  // Reads the catalogue synchronously, so whoever opens the dialog must have awaited its loading.
  const propio = buscadorPropios()
  const todos = prelistaDe(segmento)
  // Strictly false: a missing vehicle gives undefined and a hidden one true, and both stay free to
  // be chosen. The set holds the very objects of the preset list, so later checks must use those
  // and no copies.
  const puestos = new Set(todos.filter(uno => propio(uno)?.oculto === false))
  const lista = new ListaFiltrada<VehiculoCatalogo>({
    fuente: () => todos,
    texto: textosVehiculo,
  })
  // Marks are kept as UUIDs, unlike the set of those already there, which holds objects.
  lista.fijarMarcados(new Set(todos.filter(uno => !puestos.has(uno)).map(({ idUuid }) => idUuid)))
  return { lista, puestos }
}

const SelectorPrelista = observer(({ segmento, cerrar }: PropsSelector) => {
  const { prelista } = SEGMENTOS[segmento]
  // Made once for the life of the dialog. Building it anew on each render would throw away the
  // search and the marks.
  const [{ lista, puestos }] = useState(() => abrirPrelista(segmento))
  // Counts for the status line. With 10 marked and a search that leaves 4 free rows, 3 of them
  // marked, it reads "3 de 4 seleccionados · 7 más fuera de la búsqueda". Applying takes those 7
  // as well, which is why they are mentioned.
  const libres = lista.visibles.filter(uno => !puestos.has(uno))
  const marcados = libres.filter(lista.estaMarcado).length
  const ajenos = lista.marcadas.length - marcados
  return (
    <MarcoDialogo
      titulo={`Aplicar ${prelista}`}
      subtitulo="Elige marca y modelo para agregarlos a tu catálogo. Los que ya tienes aparecen deshabilitados."
      icono="checklist"
      ancho={560}
      sinMargen
      cerrar={() => cerrar()}
      principal={{
        etiqueta: 'Aplicar seleccionados',
        deshabilitada: lista.marcadas.length === 0,
        // Hands over all that is marked, also what the present search hides.
        alPresionar: () => cerrar(lista.marcadas),
      }}
    >
      <div style={{ padding: '0 20px' }}>
        <CampoBuscador
          valor={lista.busqueda}
          alCambiar={lista.buscar}
          pista="Buscar marca o modelo…"
          compacto
          autoFocus
        />
      </div>
      <Controles>
        <Boton
          variante="texto"
          etiqueta="Todos"
          deshabilitado={libres.length === 0}
          alPresionar={() => lista.fijarMarcados(new Set([...lista.marcados, ...libres.map(lista.clave)]))}
        />
        <Boton variante="texto" etiqueta="Ninguno" alPresionar={() => lista.fijarMarcados(new Set())} />
        <span role="status">
          {marcados} de {libres.length} seleccionados
          {ajenos > 0 && ` · ${ajenos} más fuera de la búsqueda`}
        </span>
      </Controles>
      <ListaVirtual
        etiqueta={prelista}
        elementos={lista.visibles}
        clave={lista.clave}
        nombre={etiquetaVehiculo}
        alto={52}
        separacion={0}
        altoMaximo="min(420px, 50dvh)"
        reiniciarCon={lista.busqueda}
        dibujar={vehiculo => {
          const { marca, modelo, anioDesde, anioHasta, motor } = vehiculo
          // One that is there already shows a ticked box that can't be changed, though it isn't
          // among the marks and so isn't handed over.
          const puesto = puestos.has(vehiculo)
          return (
            <Fila>
              <Casilla
                etiqueta={`${marca} ${modelo}`}
                detalle={[puesto && 'ya en catálogo', `${anioDesde}-${anioHasta}`, motor]
                  .filter(Boolean)
                  .join(' · ')}
                valor={puesto || lista.estaMarcado(vehiculo)}
                deshabilitado={puesto}
                alCambiar={() => lista.marcar(vehiculo)}
              />
            </Fila>
          )
        }}
        vacio={
          <p style={{ padding: 24, textAlign: 'center' }}>Nada coincide con «{lista.busqueda.trim()}».</p>
        }
      />
    </MarcoDialogo>
  )
})

/** Fills the shop's list with vehicles that the program knows. Answers how many were new; nothing where nobody chose. */
export async function aplicarPrelista(segmento: Segmento): Promise<number | undefined> {
  // The dialog compares with the catalogue as soon as it is drawn, so the loading has to be over
  // by then.
  await obtenerRefacciones().vehiculos.carga
  const elegidos = await abrirDialogo<readonly VehiculoCatalogo[]>(
    cerrar => <SelectorPrelista segmento={segmento} cerrar={cerrar} />,
    'prelista',
  )
  // Closing the dialog and being refused permission both answer undefined. Zero is another answer:
  // the list was applied, and nothing in it was new.
  if (!elegidos) return undefined
  const { prelista } = SEGMENTOS[segmento]
  const lineas = [contar(elegidos.length, ['vehículo', 'vehículos'])]
  if (!(await pedirPermiso('acc.articulos.mutar', { titulo: 'Catálogo vehicular', lineas }))) return undefined
  // Compares again instead of trusting the dialog's snapshot, as the catalogue may have changed
  // while the dialog and the request for permission stood open.
  const nuevos = await agregarDePrelista(elegidos)
  avisarHecho(
    nuevos > 0 ? `Se agregaron ${nuevos} de la ${prelista}.` : 'No había vehículos nuevos que agregar.',
    'Prelista aplicada',
  )
  return nuevos
}
