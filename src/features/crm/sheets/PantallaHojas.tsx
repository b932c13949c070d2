import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { useControlador } from '#nav/routes/pagina'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { usePantallaAngosta } from '#ui/pantalla'
import { conNombres } from '../conNombres'
import { esParaMi, veEquipo } from '../exigirSuyo'
import {
  clienteDeHoja,
  estaCerrada,
  fechaDeHoja,
  type Hoja,
  obtenerListaHojas,
  obtenerMaterialesHoja,
} from '../ListaHojas'
import { verHistorialHojas } from '../sheet/accionesHoja'
import { sinCobrar } from '../sinCobrar'
import { textoSitio } from '../textoSitio'
import { TIPOS_TRABAJO } from '../tiposTrabajo'
import { FilaHoja } from './FilaHoja'
import { crearHoja } from './FormularioHojaNueva'
import { nuevaSegunFiltro } from './nuevaSegunFiltro'

const lugarDe = ({ lugar }: Hoja) => obtenerListaSucursalesCliente().porUuid(lugar)?.nombreSucursal ?? ''
/** One's own, and what is everybody's. */
const MIAS = 'Mis hojas'
const personaDe = ({ persona }: Hoja) => (esParaMi(persona) ? MIAS : obtenerListaUsuarios().nombreDe(persona))
const idDe = ({ persona }: Hoja) => (esParaMi(persona) ? '' : obtenerListaUsuarios().cual(persona))

/** Whoever does the work himself begins with his own; who only hands it out sees all of it. */
async function empezarConLasMias(lista: ListaFiltrada<Hoja>) {
  const persona = { clave: 'persona' }
  lista.elegir(persona, MIAS)
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerListaUsuarios().carga])
  const { todos } = hojas
  const haceTrabajo = todos.some(hoja => !estaCerrada(hoja) && esParaMi(hoja.persona))
  if (!haceTrabajo || todos.every(hoja => esParaMi(hoja.persona))) lista.elegir(persona, '')
}

function nuevaLista() {
  const grupo = 'estado'
  const porCobrar = computed(() => {
    const { todos, cargada } = conNombres(obtenerListaHojas())
    // Their materials are read last: nobody waits for them to see the sheets.
    if (!cargada || !obtenerMaterialesHoja().cargada) return new Set<Hoja>()
    return new Set(todos.filter(hoja => sinCobrar(hoja).length > 0))
  })
  // Only the office says that work has begun: elsewhere all that is active is open.
  const algunaEnProceso = computed(() =>
    obtenerListaHojas().todos.some(({ estado }) => estado === 'EN_PROCESO'),
  )
  const lista = new ListaFiltrada<Hoja>({
    fuente: () => {
      const { todos, cargada, falla, adelantados: abiertas } = obtenerListaHojas()
      return conNombres({
        todos,
        cargada,
        falla,
        ...(abiertas && { primeros: { filtro: 'activas', todos: abiertas } }),
      })
    },
    entra: ({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo'),
    texto: hoja => [
      hoja.titulo,
      hoja.descripcion,
      clienteDeHoja(hoja),
      lugarDe(hoja),
      folioDeUuid(hoja.idUuid),
    ],
    filtros: [
      { clave: 'todas', grupo, etiqueta: 'Todas' },
      { clave: 'activas', grupo, etiqueta: 'Activas', pasa: hoja => !estaCerrada(hoja) },
      {
        clave: 'abiertas',
        grupo,
        etiqueta: 'Abiertas',
        pasa: ({ estado }) => estado === 'ABIERTA',
        visible: () => algunaEnProceso.get(),
      },
      {
        clave: 'en_proceso',
        grupo,
        etiqueta: 'En proceso',
        pasa: ({ estado }) => estado === 'EN_PROCESO',
        visible: () => algunaEnProceso.get(),
      },
      { clave: 'cerradas', grupo, etiqueta: 'Cerradas', pasa: ({ estado }) => estado === 'CERRADA' },
      { clave: 'canceladas', grupo, etiqueta: 'Canceladas', pasa: ({ estado }) => estado === 'CANCELADA' },
      {
        clave: 'falta_cobrar',
        grupo,
        etiqueta: 'Falta cobrar',
        pasa: hoja => porCobrar.get().has(hoja),
        visible: () => porCobrar.get().size > 0,
      },
    ],
    elecciones: [
      {
        clave: 'tipo',
        etiqueta: 'Tipo',
        todos: 'Todos los tipos',
        valor: ({ tipo }) => TIPOS_TRABAJO[tipo].corta,
      },
      {
        clave: 'cliente',
        etiqueta: 'Cliente',
        todos: 'Todos los clientes',
        valor: clienteDeHoja,
        id: ({ cliente }) => cliente,
      },
      {
        clave: 'sucursal',
        etiqueta: 'Sucursal',
        todos: 'Todas las sucursales',
        ninguno: 'Sin sucursal',
        valor: lugarDe,
        id: ({ lugar }) => lugar,
        de: 'cliente',
      },
      {
        clave: 'persona',
        etiqueta: 'Asignado a',
        todos: 'De todos',
        valor: personaDe,
        id: idDe,
        visible: () => veEquipo('pag.crm.hojas.equipo'),
      },
    ],
    fecha: fechaDeHoja,
    sinFechaSiempre: true,
    // Of one customer they stand together, the newest first.
    recuerda: 'hojas',
    ordenes: { cliente: { etiqueta: 'Por cliente', por: hoja => `${clienteDeHoja(hoja)} ${lugarDe(hoja)}` } },
  })
  lista.empezarCon('activas')
  void empezarConLasMias(lista)
  return lista
}

/** One that was made for somebody else is in the list, too, to which its maker comes back. */
async function agregarHoja(lista: ListaFiltrada<Hoja>) {
  const hoja = await crearHoja({ nueva: nuevaSegunFiltro(lista) })
  const persona = lista.elecciones.find(({ clave }) => clave === 'persona')
  if (hoja && persona && lista.valorElegido(persona)) lista.elegir(persona, idDe(hoja) || personaDe(hoja))
}

const grupoDe = (hoja: Hoja, angosta: boolean) =>
  [clienteDeHoja(hoja), angosta ? lugarDe(hoja) : textoSitio(hoja.lugar)].filter(Boolean).join(' · ')

/** All work for customers, by customer and site. */
export default observer(function PantallaHojas() {
  const lista = useControlador('ListaDeHojas', nuevaLista)
  const angosta = usePantallaAngosta()
  return (
    <PaginaLista
      lista={lista}
      titulo="Hojas de trabajo"
      icono="assignment_outlined"
      registros={['hoja', 'hojas']}
      pista="Buscar por título, cliente, sucursal o folio"
      nombre={({ titulo }) => titulo}
      dibujar={hoja => <FilaHoja hoja={hoja} />}
      grupos={{
        de: ({ cliente, lugar }) => `${cliente} ${lugar}`,
        dibujar: hoja => <strong>{grupoDe(hoja, angosta)}</strong>,
      }}
      alAbrir={hoja => abrirRegistro('/crm-servicio-detalle', hoja)}
      acciones={[
        lista.todos.length > 0 && {
          icono: 'picture_as_pdf_outlined',
          etiqueta: 'Historial PDF del cliente',
          alPresionar: () => verHistorialHojas(lista),
        },
      ]}
      alta={{ etiqueta: 'Nueva hoja', alPresionar: () => agregarHoja(lista) }}
      vacio={{ titulo: 'Sin hojas de trabajo', mensaje: 'Aquí estarán los servicios abiertos y su avance.' }}
    />
  )
})
