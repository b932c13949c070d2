/*
 * Opens the window where an employee's rights are ticked, and saves them. editarPermisos first
 * makes sure that his rights have reached this device, then starts a Marcas from his own keys or,
 * if he has none, from those of his role. EditorPermisos draws that state and puts a new set into
 * it at each tick. Saving compares the ticks with the starting set and with what is stored by
 * then, and passes the result to conceder. An empty list stands for the role throughout.
 */
import { makeAutoObservable, observableRef, when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { escribirPoliticaEnClaves, politicaDesdeClaves } from '#data/session/PoliticaAutorizaciones'
import { sinConexion } from '#data/sync/MonitorConexion'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { tienePermiso } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useEsperarAMedias } from '#nav/routes/pagina'
import { buscarOpcional } from '#registry'
import { avisoAdvertencia, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { mostrarModalConAcciones } from '#ui/dialogs/dialogos'
import { preguntarSalida } from '#ui/dialogs/preguntarSalida'
import { QUEDARSE } from '#ui/dialogs/quedarse'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { Casilla } from '#ui/fields/Casilla'
import { prepararBusqueda, textoBuscable } from '#ui/lists/textoBuscable'
import { Seccion } from '#ui/pages/Seccion'
import { catalogoPermisos, clavesConocidas, marcarPermiso, textoModuloEntero } from './catalogoPermisos'
import { EditorFacultades } from './EditorFacultades'
import { FACULTADES } from './facultades'
import { permisosDeEmpleados } from './PermisosEmpleado'

interface Empleado {
  idEmpleado: string
  nombre: string
  /** This program's own name of the role. */
  rol: string
}

/** Where nobody has changed anything yet, the role's own rights are what is ticked. */
function deRol(rol: string): ReadonlySet<string> {
  // Asks the profile of the employee's role, not that of whoever has the window open.
  const has = (clave: string) => tienePermiso(clave, perfilDeRol(rol))
  const claves = new Set(clavesConocidas.filter(has))
  // The authorisations aren't among clavesConocidas, so they are read from the role as a policy
  // and written in as keys.
  escribirPoliticaEnClaves(politicaDesdeClaves({ has }), claves)
  return claves
}

/**
 * With equal sizes, one direction is enough: a set has no duplicates, so nothing can be left over
 * in the other.
 */
const sonIguales = (unas: ReadonlySet<string>, otras: ReadonlySet<string>) =>
  unas.size === otras.size && [...unas].every(clave => otras.has(clave))

/** What is ticked in the window, and what of it holds already. */
class Marcas {
  /**
   * Replaced as a whole, never changed in place: only the reference is observed, and adding to the
   * set itself would redraw nothing.
   */
  claves: ReadonlySet<string>

  constructor(public vigentes: ReadonlySet<string>) {
    // Comes before makeAutoObservable, which takes in only the properties that are already there.
    this.claves = vigentes
    // autoBind lets the editor take poner out of the object and call it by itself.
    makeAutoObservable(this, { claves: observableRef, vigentes: observableRef }, { autoBind: true })
  }

  /**
   * Compares contents, so a tick that is taken back no longer counts as a change.
   */
  get tocadas() {
    return !sonIguales(this.claves, this.vigentes)
  }

  poner(claves: ReadonlySet<string>) {
    this.claves = claves
  }

  /**
   * Moves both sets together, after which nothing counts as touched.
   */
  empezarDe(vigentes: ReadonlySet<string>) {
    this.vigentes = vigentes
    this.claves = vigentes
  }
}

const MS_DE_AJUSTES = 2000

/** On a new device they may still be on their way: as long as they aren't here, nobody knows whether he has any of his own. */
async function yaLlegaron(): Promise<boolean> {
  const nube = buscarOpcional('ServicioSincronizacion')
  // Without a cloud to wait for, what this device holds is all there is.
  if (!nube?.puedeSincronizar) return true
  const llegaron = () => nube.conAjustes || sinConexion()
  // when rejects once the time is up. That is swallowed, because the line below decides by what
  // has arrived.
  await when(llegaron, { timeout: MS_DE_AJUSTES }).catch(() => {})
  // A device that is offline but has downloaded before may go on; one that never has may not.
  return nube.conAjustes || nube.ultimaDescarga !== undefined
}

/** The owner ticks what an employee may do. It holds on all his devices as soon as they hear of it. */
export async function editarPermisos({ idEmpleado, nombre, rol }: Empleado): Promise<void> {
  const registros = permisosDeEmpleados()
  if (!(await yaLlegaron()))
    return avisoAdvertencia(
      `Los permisos de ${nombre} aún no llegan de la nube a este equipo. Inténtalo en un momento.`,
      { titulo: 'Permisos' },
    )
  // Before the records are loaded clavesDe could give an empty list, and he would seem to have
  // just his role's rights.
  await registros.carga
  const leer = (): ReadonlySet<string> => {
    const actuales = registros.clavesDe(idEmpleado)
    return actuales.length ? new Set(actuales) : deRol(rol)
  }
  const marcas = new Marcas(leer())
  const guardar = async (permisos: readonly string[], mensaje = `Permisos de ${nombre} actualizados`) => {
    // If conceder throws, the banner with the good news doesn't appear.
    await registros.conceder(idEmpleado, permisos)
    mostrarBannerAviso({ titulo: 'OK', mensaje })
  }
  /** What that gives him is there to be read, and to go on from. */
  const restablecer = async () => {
    await guardar([], 'Permisos restablecidos según rol')
    // Reads again after saving: the list is empty now, so the role's rights become both the ticks
    // and the new starting point.
    marcas.empezarDe(leer())
  }
  // Nothing ticked is a choice too; an empty list would mean "as the role".
  const guardarMarcados = () => {
    const { claves, vigentes: antes, tocadas } = marcas
    // Stores his own list again, not the ticks. For somebody who follows his role that list is
    // empty, so he goes on following it.
    if (!tocadas) return guardar(registros.clavesDe(idEmpleado))
    // What another device has changed meanwhile stays.
    const otras = [...leer()].filter(clave => claves.has(clave) || !antes.has(clave))
    const nuevas = new Set([...otras, ...[...claves].filter(clave => !antes.has(clave))])
    // acl.nada is no key of the catalogue, so no box shows it; it just keeps the list from being
    // empty.
    return guardar(nuevas.size ? [...nuevas] : ['acl.nada'])
  }
  const alCerrar = async () => {
    const respuesta = marcas.tocadas ? await preguntarSalida('lo que marcaste') : 'salir'
    // No answer means that he stays in the window. Any answer but guardar closes it and drops the
    // ticks.
    if (!respuesta) return QUEDARSE
    if (respuesta === 'guardar') await guardarMarcados()
  }
  await mostrarModalConAcciones<void>(
    `Permisos · ${nombre}`,
    cerrar => (
      <EditorPermisos
        nombre={nombre}
        marcas={marcas}
        guardar={() => guardarMarcados().then(() => cerrar())}
      />
    ),
    cerrar => (
      <>
        <Boton etiqueta="Restablecer rol" alPresionar={restablecer} />
        <Boton
          variante="relleno"
          icono="save_outlined"
          etiqueta="Guardar"
          alPresionar={() => guardarMarcados().then(() => cerrar())}
        />
      </>
    ),
    { icono: 'admin_panel_settings_outlined', alCerrar },
  )
}

const TITULO_FACULTADES = 'Autorizaciones (precio, crédito, costos)'
/**
 * Put together once, since these texts don't change while the program runs.
 */
const BUSCABLE_FACULTADES = textoBuscable([
  TITULO_FACULTADES,
  ...Object.values(FACULTADES).flatMap(({ titulo, descripcion }) => [titulo, descripcion]),
])

interface PropsEditor {
  /** Whose rights they are. */
  nombre: string
  /**
   * The same object that editarPermisos reads when it saves or closes, so the ticks don't live in
   * the component.
   */
  marcas: Marcas
  guardar: () => unknown
}

const EditorPermisos = observer(({ nombre, marcas, guardar }: PropsEditor) => {
  useAtajos(21, [
    { tecla: 'F2', accion: guardar, etiqueta: 'Guardar' },
    { tecla: 's', ctrl: true, accion: guardar, etiqueta: 'Guardar', alEscribir: true, enBarra: false },
  ])
  const { claves, poner } = marcas
  // Whoever goes to another section finds his ticks among what is half done.
  useEsperarAMedias(marcas.tocadas, `Permisos · ${nombre}`)
  const [busca, setBusca] = useState('')
  const encuentra = prepararBusqueda(busca)
  // One matching right brings up its whole module. Silent keys have no words and can't be found.
  const visibles = catalogoPermisos.filter(
    ({ etiqueta, entradas }) =>
      !encuentra || encuentra(textoBuscable([etiqueta, ...entradas.map(entrada => entrada.etiqueta)])),
  )
  const conFacultades = !encuentra || encuentra(BUSCABLE_FACULTADES)
  // Looks only at the keys of the modules in sight. The length is checked because every is true
  // for an empty list. The button goes through marcarPermiso, so even "Seleccionar todas" leaves
  // out the delicate rights.
  const todas = visibles.length > 0 && visibles.every(({ clave }) => claves.has(clave))
  return (
    <div style={{ display: 'grid', gap: 14 }}>
      <div style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
        <div style={{ flex: 1 }}>
          <CampoBuscador valor={busca} alCambiar={setBusca} pista="Buscar un permiso" />
        </div>
        <Boton
          variante="texto"
          etiqueta={todas ? 'Quitar todas' : 'Seleccionar todas'}
          deshabilitado={!visibles.length}
          alPresionar={() =>
            poner(
              visibles.reduce<ReadonlySet<string>>(
                (nuevas, { clave }) => marcarPermiso(nuevas, clave, !todas),
                claves,
              ),
            )
          }
        />
      </div>
      <div style={{ columns: '320px auto', columnGap: 14 }}>
        {conFacultades && (
          <Bloque>
            <Seccion
              titulo={TITULO_FACULTADES}
              icono="verified_user_outlined"
              subtitulo="Facultad + autorización por mensaje. Sin facultad = bloqueado."
            >
              <EditorFacultades
                politica={politicaDesdeClaves(claves)}
                alCambiar={politica => {
                  // The policy is written into the set it is given, hence a copy; poner needs a
                  // new one to be noticed.
                  const nuevas = new Set(claves)
                  escribirPoliticaEnClaves(politica, nuevas)
                  poner(nuevas)
                }}
              />
            </Seccion>
          </Bloque>
        )}
        {visibles.map(({ clave, etiqueta, icono, nota, entradas }) => (
          <Bloque key={clave}>
            <Seccion titulo={etiqueta} icono={icono} subtitulo={nota}>
              {[{ clave, etiqueta: textoModuloEntero(etiqueta, entradas) }, ...entradas].map(entrada => (
                <Casilla
                  key={entrada.clave}
                  etiqueta={entrada.etiqueta}
                  valor={claves.has(entrada.clave)}
                  alCambiar={si => poner(marcarPermiso(claves, entrada.clave, si))}
                />
              ))}
            </Seccion>
          </Bloque>
        ))}
      </div>
      {!visibles.length && !conFacultades && <div>No hay permisos con esa palabra.</div>}
    </div>
  )
})

/**
 * Keeps a section in one piece where the page breaks into columns.
 */
const Bloque = ({ children }: { children: React.ReactNode }) => (
  <div style={{ breakInside: 'avoid', marginBottom: 14 }}>{children}</div>
)
