import { computed } from 'mobx'
import { todosSusNombres } from '#business/customer/textosCliente'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { conNombres } from '../conNombres'
import { esParaMi, veEquipo } from '../exigirSuyo'
import {
  claveDeCliente,
  clienteDeHoja,
  estaCerrada,
  fechaDeHoja,
  type Hoja,
  nuevasPrimero,
  obtenerListaHojas,
  obtenerMaterialesHoja,
} from '../ListaHojas'
import { queFalta, sinCobrar } from '../sinCobrar'
import { textoSitio } from '../textoSitio'
import { TIPOS_TRABAJO } from '../tiposTrabajo'

export const lugarDe = ({ lugar }: Hoja) =>
  obtenerListaSucursalesCliente().porUuid(lugar)?.nombreSucursal ?? ''
/** One's own, and what is everybody's. */
const MIAS = 'Mis hojas'
export const personaDe = ({ persona }: Hoja) =>
  esParaMi(persona) ? MIAS : obtenerListaUsuarios().nombreDe(persona)
export const idDe = ({ persona }: Hoja) => (esParaMi(persona) ? '' : obtenerListaUsuarios().cual(persona))

/** Whose sheets are shown: on a phone the filter that says so is out of sight. */
export function tituloHojas(
  lista: Pick<ListaFiltrada<Hoja>, 'cargando' | 'eleccionesUtiles' | 'valorElegido' | 'nombreElegido'>,
): string {
  const persona = lista.eleccionesUtiles.find(({ clave }) => clave === 'persona')
  if (!persona || lista.cargando) return 'Hojas de trabajo'
  const elegida = lista.valorElegido(persona)
  if (!elegida) return 'Hojas de todos'
  return elegida === MIAS ? 'Mis hojas de trabajo' : `Hojas de ${lista.nombreElegido(persona)}`
}

/** Its customer and at which of his places; who has some is told of what was done at none of them, too. */
export function grupoDeHoja(hoja: Hoja, angosta: boolean): string {
  const lugar = angosta ? lugarDe(hoja) : textoSitio(hoja.lugar)
  const tieneLugares =
    hoja.cliente && obtenerListaSucursalesCliente().deCliente({ idUuid: hoja.cliente }).length > 0
  return [clienteDeHoja(hoja), lugar || (tieneLugares && 'Sin sucursal')].filter(Boolean).join(' · ')
}

/** Whoever does the work himself begins with his own; who only hands it out sees all of it. */
async function empezarConLasMias(lista: ListaFiltrada<Hoja>) {
  const persona = { clave: 'persona' }
  lista.elegir(persona, MIAS)
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerListaUsuarios().carga])
  // Somebody may have chosen meanwhile whose he wants to see.
  if (lista.valorElegido(persona) !== MIAS) return
  const { todos } = hojas
  const haceTrabajo = todos.some(hoja => !estaCerrada(hoja) && esParaMi(hoja.persona))
  if (!haceTrabajo || todos.every(hoja => esParaMi(hoja.persona))) lista.elegir(persona, '')
}

/** All sheets that somebody may see, by customer and site. */
export function nuevaListaHojas() {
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
      // They come as they were made, and the latest is the one that is asked for.
      return conNombres({
        todos: todos.toReversed(),
        cargada,
        falla,
        ...(abiertas && { primeros: { filtro: 'activas', todos: abiertas.toReversed() } }),
      })
    },
    entra: ({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo'),
    texto: hoja => [
      hoja.titulo,
      hoja.descripcion,
      clienteDeHoja(hoja),
      todosSusNombres(hoja.cliente),
      lugarDe(hoja),
      folioDeUuid(hoja.idUuid),
    ],
    textoCon: () => [buscar('ListaClientes').todos, obtenerListaSucursalesCliente().todos],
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
      ...(['cobrar', 'cotizar'] as const).map(falta => ({
        clave: `falta_${falta}`,
        grupo,
        etiqueta: `Falta ${falta}`,
        pasa: (hoja: Hoja) => porCobrar.get().has(hoja) && queFalta(hoja) === falta,
        visible: () => [...porCobrar.get()].some(hoja => queFalta(hoja) === falta),
      })),
    ],
    elecciones: [
      {
        clave: 'tipo',
        etiqueta: 'Tipo',
        todos: 'Todos los tipos',
        valor: ({ tipo }) => TIPOS_TRABAJO[tipo].corta,
        enOrden: Object.values(TIPOS_TRABAJO).map(({ corta }) => corta),
      },
      {
        clave: 'cliente',
        etiqueta: 'Cliente',
        todos: 'Todos los clientes',
        valor: clienteDeHoja,
        id: claveDeCliente,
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
    recuerda: 'hojas',
    ordenes: {
      // Of one customer they stand together, the newest first; those of another one with his name apart.
      cliente: {
        etiqueta: 'Por cliente',
        por: hoja =>
          `${clienteDeHoja(hoja)} ${lugarDe(hoja)} ${claveDeCliente(hoja)} ${hoja.lugar} ${nuevasPrimero(hoja)}`,
      },
    },
  })
  lista.empezarCon('activas')
  void empezarConLasMias(lista)
  return lista
}
