/*
 * Shows the campaigns of the shop as a filtered list and lets its user add, open, turn off and
 * reactivate them. The state of a campaign isn't kept here but worked out by estadoCampana, and
 * filters, order, labels and row actions all hang on it. Turning off and reactivating go through
 * conPermiso, so that nothing is changed before consent is given. Adding waits for the detail page
 * to close and then makes sure that the new campaign can be seen.
 */
import { observer } from 'mobx-react-lite'
import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta } from '#ui/text/formato'
import { apagarCampana, reactivarCampana } from './cambiarCampana'
import { textoAlcance } from './textoAlcance'
import { type EstadoCampana, estadoCampana, textoVigencia } from './vigencia'

/**
 * Asks for consent with the campaign's title on view and hands the permit on to the action. A
 * refusal comes back as a falsy value, so callers report success only where there is a result.
 */
const conPermiso = async (
  campana: Promocion,
  titulo: string,
  hacer: (permiso: Permiso<'acc.promociones.mutar'>) => Promise<Promocion | undefined>,
) => {
  const permiso = await pedirPermiso('acc.promociones.mutar', { titulo, lineas: [campana.titulo] })
  return permiso && hacer(permiso)
}

async function apagar(campana: Promocion) {
  const apagada = await conPermiso(campana, 'Apagar campaña', permiso => apagarCampana(campana, permiso))
  if (apagada) avisarHecho('Campaña apagada: sus productos cuestan lo de siempre', campana.titulo)
}

async function reactivar(campana: Promocion) {
  const nueva = await conPermiso(campana, 'Reactivar campaña', permiso => reactivarCampana(campana, permiso))
  // The dates are those of the new campaign, not of the old one. Without consent, or where prices
  // below cost weren't agreed to, there is none and no notice appears.
  if (nueva) avisarHecho(`Campaña reactivada del ${fechaCorta(nueva.desde)} al ${fechaCorta(nueva.hasta)}`)
}

const estados = new EstadosRegistro<Promocion, EstadoCampana>({
  de: campana => estadoCampana(campana),
  titulo: 'Campañas y promos',
  sinNada: 'Sin campañas aquí',
  estados: {
    activa: { filtro: 'Activas', etiqueta: 'Activa', icono: 'local_offer_outlined', tono: 'exito' },
    programada: { filtro: 'Programadas', etiqueta: 'Programada', icono: 'schedule', tono: 'aviso' },
    historial: {
      filtro: 'Historial',
      // Two kinds share this state. The flag goes first: a campaign turned off still reads
      // "Apagada" once its end has passed.
      etiqueta: ({ apagada }) => (apagada ? 'Apagada' : 'Terminó'),
      icono: 'history',
    },
  },
  acciones: [
    { etiqueta: 'Apagar', icono: 'power_settings_new', en: ['activa', 'programada'], hacer: apagar },
    { etiqueta: 'Reactivar', icono: 'replay', en: ['historial'], hacer: reactivar },
  ],
})

/**
 * The place in this list is the rank, and the order is descending: "activa" with 2 comes first,
 * "historial" with 0 last.
 */
const PRIMERO: readonly EstadoCampana[] = ['historial', 'programada', 'activa']

const nuevaLista = () => {
  const lista = new ListaFiltrada<Promocion>({
    fuente: obtenerCampanas,
    texto: ({ titulo }) => [titulo],
    filtros: [{ clave: 'todas', grupo: 'estado', etiqueta: 'Todas' }, ...estados.filtros],
    ordenes: {
      vigencia: {
        etiqueta: 'Vigentes primero',
        // State and start in one number: a start is about 1.8e12 milliseconds these days, far
        // below the step of 1e15, so it only decides within a state. There the latest start leads,
        // and a campaign without one counts as 0 and comes last.
        por: campana => PRIMERO.indexOf(estadoCampana(campana)) * 1e15 + Number(campana.desde ?? 0),
        descendente: true,
      },
    },
  })
  lista.empezarCon('activa')
  return lista
}

/** A new one that begins next month is in the list, too, to which its maker comes back. */
async function agregar(lista: ListaFiltrada<Promocion>, nombre?: string) {
  // A name is handed to the page as a query. Nothing comes back where no campaign was made, and
  // then the list stays as it is.
  const nueva = await abrirRuta<Promocion>('/promociones/detalle', nombre ? { consulta: { nombre } } : {})
  // Compared by id, not by object. The filter changes only if the campaign is out of sight, so a
  // view that already shows it is kept.
  if (nueva && !lista.visibles.some(({ idUuid }) => idUuid === nueva.idUuid))
    lista.empezarCon(estadoCampana(nueva))
  return nueva
}

/** The seasons in which products cost less: those in force, to come and past. */
export default observer(function PantallaCampanas() {
  const lista = useControlador('CampanasFiltradas', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Campañas y promos"
      icono="local_offer_outlined"
      registros={['campaña', 'campañas']}
      pista="Buscar por nombre"
      alta={{ etiqueta: 'Nueva campaña', alPresionar: () => agregar(lista) }}
      nombre={({ titulo }) => titulo}
      dibujar={campana => (
        <FilaLista
          {...estados.fila(campana)}
          titulo={campana.titulo}
          datos={[textoVigencia(campana), textoAlcance(campana)]}
          botones={estados.acciones(campana)}
          botonesFijos
        />
      )}
      alAbrir={campana => void abrirRegistro('/promociones/detalle', campana)}
      vacio={{
        titulo: 'Sin campañas aquí',
        mensaje:
          'Crea una temporada (Buen Fin, Black Friday) y elige productos con % o precio de oferta. Al vencer, vuelven solos al precio del catálogo.',
        icono: 'lightbulb_outline',
        alPulsar: () => agregar(lista, 'Buen Fin'),
      }}
    />
  )
})
