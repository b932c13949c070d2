/*
 * Shows a dialog, or a whole screen on a narrow display, in which the user picks one customer. The
 * typed text filters the customers that the service offers, and the filtered list feeds both the
 * count line and the virtual list. A click on a row and a customer added on the spot end in the
 * same `elegir`, which remembers the customer and closes the picker with him. `puedeCrear` decides
 * two things at once: which customers are offered and whether a new one can be added.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { ModalPantallaCompleta } from '#ui/dialogs/ModalPantallaCompleta'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { useOcupado } from '#ui/fields/useOcupado'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { ALTO_FILA_DEDO } from '#ui/lists/medidasLista'
import { contar } from '#ui/lists/NombreRegistros'
import { conDedo, usePantallaAngosta } from '#ui/pantalla'
import { alistarTextos, filtrarClientes } from '../buscarClientes'
import { abrirAltaRapidaCliente } from '../quick-add/abrirAltaRapidaCliente'
import { obtenerServicioClientes } from '../ServicioClientes'
import type { OpcionesSelector } from './OpcionesSelector'
import { TarjetaClienteSelector } from './TarjetaClienteSelector'
import { VacioSelectorClientes } from './VacioSelectorClientes'

// Of one height, whatever is found: nothing jumps while somebody types.
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  flex: '1 1 auto',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 8,
  padding: '12px 16px',
  '&.en-dialogo': { height: 'clamp(300px, 62dvh, 560px)', padding: '0 20px' },
  '& .busqueda': { display: 'flex', alignItems: 'center', gap: 6 },
  '& .cuenta': { fontSize: 13, color: palette.text.secondary },
}))

/**
 * Zero has its own words, which depend on whether something was typed: 0 while searching gives
 * "Sin coincidencias", 0 without a search "Sin clientes". From 1 on, `contar` gets the pair of
 * singular and plural.
 */
function textoCuenta(cuantos: number, buscando: boolean): string {
  if (cuantos === 0) return buscando ? 'Sin coincidencias' : 'Sin clientes'
  return contar(cuantos, buscando ? ['cliente encontrado', 'clientes encontrados'] : ['cliente', 'clientes'])
}

interface PropsSelector extends OpcionesSelector {
  /**
   * Called without a customer when the picker is left with nobody chosen.
   */
  cerrar: (cliente?: Cliente) => void
}

/** On a phone the whole screen is for it. */
const Marco = ({ titulo, cerrar, children }: { titulo: string; cerrar: () => void; children: ReactNode }) =>
  usePantallaAngosta() ? (
    <ModalPantallaCompleta titulo={titulo} icono="person_search_outlined" cerrar={cerrar}>
      {children}
    </ModalPantallaCompleta>
  ) : (
    <MarcoDialogo
      titulo={titulo}
      icono="person_search_outlined"
      ancho={560}
      sinMargen
      cancelar="Cerrar"
      cerrar={cerrar}
    >
      {children}
    </MarcoDialogo>
  )

/** Adds who isn't there yet, with what was typed for him. */
function useAlta(
  texto: string,
  alCrear: (cliente: Cliente) => void,
  { titulo, activo }: { titulo: string; activo: boolean },
) {
  // Whoever leaves the quick form without saving gets back to the picker as it was: `alCrear` runs
  // just for a customer that really came back.
  const [creando, crear] = useOcupado(async () => {
    const nuevo = await abrirAltaRapidaCliente(texto)
    if (nuevo) alCrear(nuevo)
  })
  // A hook can't be called conditionally, so the shortcuts are declared even in a picker that may
  // not create; `activo` carries that instead. The search field has the focus from the start,
  // which is why Ctrl+N is marked to work while typing.
  useAtajos(
    26,
    [
      { tecla: 'F4', accion: crear, etiqueta: 'Nuevo cliente' },
      {
        tecla: 'n',
        ctrl: true,
        accion: crear,
        etiqueta: 'Nuevo cliente',
        alEscribir: true,
        enBarra: false,
      },
    ],
    { titulo, activo },
  )
  return [creando, crear] as const
}

/** Picks one customer: type, Enter takes the one that is marked. Who isn't there yet is added on the spot. */
export const SelectorCliente = observer(
  ({ titulo = 'Seleccionar cliente', puedeCrear = true, cerrar }: PropsSelector) => {
    const [texto, setTexto] = useState('')
    const lista = useRef<ManejoLista>(null)
    const angosta = usePantallaAngosta()
    const { cargada, falla } = buscar('ListaClientes')
    const { paraElegir, conCuenta } = obtenerServicioClientes()
    // Without creation the choice is narrower: it comes from `conCuenta`, not from `paraElegir`.
    const clientes = puedeCrear ? paraElegir : conCuenta
    // Runs again when `clientes` is another array, not on each key. Whatever `alistarTextos`
    // returns is taken by React as the cleanup of the effect.
    useEffect(() => alistarTextos(clientes), [clientes])
    // Filters again when the list or the text changes. It compares the array by identity, so a
    // list that was changed in place would leave old results here.
    const hallados = useMemo(() => filtrarClientes(clientes, texto), [clientes, texto])

    // Also handed to `useAlta` as its `alCrear`, so a customer just added counts as picked and
    // needs no second click.
    const elegir = (cliente: Cliente) => {
      obtenerServicioClientes().recordar(cliente)
      cerrar(cliente)
    }
    const [creando, crear] = useAlta(texto, elegir, { titulo, activo: puedeCrear })

    // Enter adds a customer only if the list is loaded, the text isn't blank and nothing was
    // found: "zzz" without a match opens the quick form with "zzz". Without the check on
    // `cargada`, an empty list that is still loading would look like no match, and somebody who is
    // there already could be added twice. While loading, a skeleton fills the list; after a
    // failure the count line tells it and the list stays blank.
    return (
      <Marco titulo={titulo} cerrar={() => cerrar()}>
        <Cuerpo className={angosta ? undefined : 'en-dialogo'}>
          <div className="busqueda">
            <CampoBuscador
              valor={texto}
              alCambiar={setTexto}
              pista="Buscar por alias, nombre, RFC o id"
              lista={lista}
              alEnviar={puedeCrear && cargada && texto.trim() && !hallados.length ? crear : undefined}
              autoFocus
            />
            {puedeCrear && (
              <BotonIcono
                icono="person_add_alt_1_rounded"
                etiqueta="Nuevo cliente"
                estilo="tonal"
                ocupado={creando}
                alPresionar={crear}
              />
            )}
          </div>
          <div className="cuenta" role="status">
            {cargada ? textoCuenta(hallados.length, texto.trim() !== '') : (falla ?? 'Cargando clientes…')}
          </div>
          <ListaVirtual
            ref={lista}
            etiqueta="Clientes"
            guiada
            elementos={hallados}
            clave={cliente => cliente.idUuid}
            nombre={nombreVisible}
            alto={conDedo() ? ALTO_FILA_DEDO : 46}
            separacion={0}
            reiniciarCon={texto}
            alAbrir={elegir}
            dibujar={(cliente, actual) => <TarjetaClienteSelector cliente={cliente} seleccionada={actual} />}
            vacio={
              cargada ? (
                <VacioSelectorClientes
                  sinClientes={clientes.length === 0}
                  buscado={texto.trim()}
                  alAgregar={puedeCrear ? crear : undefined}
                />
              ) : (
                !falla && <ListaEsqueleto />
              )
            }
          />
        </Cuerpo>
      </Marco>
    )
  },
)
