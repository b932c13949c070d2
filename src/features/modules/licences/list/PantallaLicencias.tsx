/*
 * Lists the licences with their search, filters, orders and row actions. The list controller picks
 * and sorts the records, dibujar turns each into a row, and estados gives the row its sign and the
 * actions that suit it. Two readings of a licence run through it all: usoDe tells whether it is
 * free, taken or discarded, and estadoDe lets a near or past expiry come before that. Changes of
 * state ask for permission and then save a copy through the shared list, while editing is left to
 * the form's own screen.
 */
import { observer } from 'mobx-react-lite'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { todosSusNombres } from '#business/customer/textosCliente'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisarHecho, copiarTexto } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { Depurador } from '#ui/lists/Depurador'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta } from '#ui/text/formato'
import {
  clienteDe,
  type Licencia,
  nombreTipo,
  TIPOS_LICENCIA,
  textoAsiento,
  textoCompartir,
  tituloLicencia,
  type UsoLicencia,
  usoDe,
  type Vencimiento,
  vencimientoDe,
} from '../Licencia'
import { obtenerLicencias } from '../ListaLicencias'

/** Of one product there are many. */
const conClave = (licencia: Licencia) => `${tituloLicencia(licencia)} · ${licencia.clave}`

/**
 * Asked anew at each call, not once when the module loads, so rows and menus go by the permission
 * of the moment.
 */
const puedeCambiar = () => tienePermiso('acc.licencias.mutar')

/**
 * The password isn't part of the record, so it is fetched first and put into the text. Where the
 * platform's own sharing reports false, the very same text goes to the clipboard.
 */
async function compartir(licencia: Licencia) {
  const titulo = tituloLicencia(licencia)
  const texto = textoCompartir(licencia, await obtenerLicencias().contrasenaDe(licencia))
  if (!(await plataforma().sistema.compartir({ titulo, texto })))
    await copiarTexto(texto, 'Datos copiados: pégalos donde los quieras enviar')
}

/**
 * Only the state differs in the copy, so key, seats and dates outlive a discard and are there
 * again when the licence is reactivated. A refused permission leaves everything as it was, without
 * the closing message.
 */
async function fijarEstado(licencia: Licencia, estado: Licencia['estado'], hecho: string) {
  const lineas = [conClave(licencia)]
  if (!(await pedirPermiso('acc.licencias.mutar', { titulo: 'Licencias', lineas }))) return
  await obtenerLicencias().guardar({ ...licencia, estado }, licencia)
  avisarHecho(hecho)
}

type Estado = UsoLicencia | 'vencida' | 'por_vencer'

/** What there is to know first. */
function estadoDe(licencia: Licencia): Estado {
  // A licence that somebody has and that expires in ten days is en_uso by use and por_vencer by
  // date, and the date wins. A discarded one stays descartada however old its date. Those still in
  // force or without a date show their use.
  const uso = usoDe(licencia)
  const vence = vencimientoDe(licencia, hoy())
  return uso !== 'descartada' && (vence === 'vencida' || vence === 'por_vencer') ? vence : uso
}

/**
 * The lists under `en` hold the states that estadoDe gives, not the stored ones. Reactivar has
 * descartada and Descartar has the other four, so a licence is offered one or the other, never
 * both. A new state needs a place in one of those lists.
 */
const estados = new EstadosRegistro<Licencia, Estado>({
  de: estadoDe,
  titulo: 'Licencias',
  estados: {
    disponible: { etiqueta: 'Disponible' },
    en_uso: { etiqueta: 'En uso', tono: 'exito' },
    por_vencer: { etiqueta: 'Por vencer', tono: 'aviso' },
    vencida: { etiqueta: 'Vencida', tono: 'error' },
    descartada: { etiqueta: 'Descartada', anulada: true },
  },
  acciones: [
    {
      etiqueta: 'Copiar clave',
      icono: 'content_copy',
      hacer: ({ clave }) => copiarTexto(clave, 'Clave copiada'),
    },
    { etiqueta: 'Compartir', icono: 'share', hacer: compartir },
    {
      etiqueta: 'Reactivar',
      icono: 'restore',
      en: ['descartada'],
      visible: puedeCambiar,
      hacer: licencia => fijarEstado(licencia, 'DISPONIBLE', 'Licencia reactivada'),
    },
    {
      etiqueta: 'Descartar',
      icono: 'block',
      en: ['disponible', 'en_uso', 'por_vencer', 'vencida'],
      visible: puedeCambiar,
      hacer: licencia => fijarEstado(licencia, 'DESCARTADA', 'Licencia marcada como descartada'),
    },
  ],
})

const depurador = new Depurador<Licencia>({
  uno: 'licencia',
  lista: obtenerLicencias,
  nombre: conClave,
  // Without seats this is false, and there is nothing to warn of.
  advertencia: ({ asientos }) => asientos.length > 0 && 'Se borra también a quién se asignó.',
})

/**
 * Being a Record, it must name every use or it won't compile. The order of its entries is also the
 * order of the choices in the Estado filter.
 */
const USOS: Record<UsoLicencia, string> = {
  disponible: 'Disponible',
  en_uso: 'En uso',
  descartada: 'Descartada',
}
/** Whether somebody has it, also where its date is what there is to know first. */
const ICONOS: Record<UsoLicencia, string> = {
  disponible: 'radio_button_unchecked',
  en_uso: 'check_circle',
  descartada: 'block',
}
const VENCIMIENTOS: Record<Vencimiento, string> = {
  vencida: 'Vencida',
  por_vencer: 'Por vencer',
  vigente: 'Vigente',
  sin_fecha: 'Sin fecha',
}

/**
 * Goes by use alone, so an expired licence that wasn't discarded still sorts by its date.
 */
const deUso = (licencia: Licencia) => usoDe(licencia) !== 'descartada'
/**
 * The latest time that a JavaScript Date can hold, so no real date sorts after it. Licences
 * without a date get one less and come after the dated ones, and the discarded get the number
 * itself and come last.
 */
const AL_FINAL = 8.64e15

/** It begins with all: one that was just noted may be somebody's already. */
const nuevaLista = () =>
  new ListaFiltrada<Licencia>({
    fuente: obtenerLicencias,
    // A customer is searched by the name the licence shows and by the others known for that
    // customer. Each seat adds its own text, so a person or a machine finds the licence too.
    texto: ({ clave, producto, asientos, ...licencia }) => [
      clave,
      producto,
      nombreTipo(licencia),
      clienteDe(licencia),
      todosSusNombres(licencia.idCliente),
      ...asientos.map(textoAsiento),
    ],
    // Customer names come from another list, so the search text depends on those records as well
    // as on the licences.
    textoCon: () => [buscar('ListaClientes').todos],
    filtros: [
      { clave: 'todas', grupo: 'rapido', etiqueta: 'Todas' },
      {
        clave: 'libres',
        grupo: 'rapido',
        etiqueta: 'Libres',
        // Nobody wants one that is over.
        pasa: licencia => usoDe(licencia) === 'disponible' && vencimientoDe(licencia, hoy()) !== 'vencida',
      },
      {
        clave: 'por_vencer',
        grupo: 'rapido',
        etiqueta: 'Por vencer',
        // By estadoDe, so a discarded licence isn't listed as one to renew, whatever its date.
        pasa: licencia => estadoDe(licencia) === 'por_vencer',
      },
      {
        clave: 'vencidas',
        grupo: 'rapido',
        etiqueta: 'Vencidas',
        pasa: licencia => estadoDe(licencia) === 'vencida',
      },
    ],
    elecciones: [
      {
        clave: 'tipo',
        etiqueta: 'Tipo',
        todos: 'Todos los tipos',
        valor: nombreTipo,
        enOrden: Object.values(TIPOS_LICENCIA),
      },
      {
        clave: 'uso',
        etiqueta: 'Estado',
        todos: 'Todos los estados',
        // By use and not by the sign on the row: an expired licence that somebody has is found
        // under "En uso".
        valor: licencia => USOS[usoDe(licencia)],
        enOrden: Object.values(USOS),
      },
      {
        clave: 'vence',
        etiqueta: 'Vence',
        todos: 'Con y sin fecha',
        // By date alone, so a discarded licence with a past date counts as "Vencida" here, though
        // the quick filter "Vencidas" leaves it out.
        valor: licencia => VENCIMIENTOS[vencimientoDe(licencia, hoy())],
        enOrden: Object.values(VENCIMIENTOS),
      },
    ],
    ordenes: {
      vencimiento: {
        etiqueta: 'Vence primero',
        // What nobody uses any more comes last.
        por: licencia => (deUso(licencia) ? Number(licencia.vencimiento ?? AL_FINAL - 1) : AL_FINAL),
      },
      producto: { etiqueta: 'Producto', por: tituloLicencia },
    },
    oculto: ({ oculto = false }) => oculto,
  })

/**
 * An entry is a text, or something falsy where there is nothing to tell. The type is added only
 * beside a product name, because without one the title is already the type, as in "Windows".
 */
const datosDe = (licencia: Licencia) => {
  const { compartida, asientos, maxAsientos, compra, vencimiento, usuarioCuenta, proveedor } = licencia
  return [
    licencia.oculto && 'Oculta',
    // Its state tells the date, and a phone shows no sign.
    estadoDe(licencia) !== usoDe(licencia) && usoDe(licencia) === 'en_uso' && USOS.en_uso,
    licencia.producto && nombreTipo(licencia),
    compartida && `${asientos.length}/${contar(maxAsientos, ['asiento', 'asientos'])}`,
    compra && `Compra ${fechaCorta(compra)}`,
    vencimiento && `Vence ${fechaCorta(vencimiento)}`,
    clienteDe(licencia),
    proveedor && `Prov. ${proveedor}`,
    compartida && usuarioCuenta && `Cuenta ${usuarioCuenta}`,
    ...asientos.map(textoAsiento),
  ]
}

const editar = (licencia: Licencia) => void abrirRegistro('/agregar-licencia', licencia)

/**
 * Whoever may not change licences gets neither Editar nor the entries of depurador, but can still
 * copy and share.
 */
const dibujar = (licencia: Licencia) => (
  <FilaLista
    {...estados.fila(licencia)}
    icono={ICONOS[usoDe(licencia)]}
    titulo={conClave(licencia)}
    datos={datosDe(licencia)}
    menu={[
      puedeCambiar() && { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editar(licencia) },
      ...estados.acciones(licencia),
      ...(puedeCambiar() ? depurador.menu(licencia) : []),
    ]}
  />
)

/**
 * A tap edits where that is allowed. Otherwise it offers the actions, with the key and the row's
 * facts beside them.
 */
const abrir = (licencia: Licencia) =>
  puedeCambiar()
    ? editar(licencia)
    : void estados.elegirAccion(tituloLicencia(licencia), licencia, [licencia.clave, ...datosDe(licencia)])

/** The keys and accounts that the shop sells: who has which, and until when. */
export default observer(function PantallaLicencias() {
  // nuevaLista is handed over uncalled, so that useControlador decides when a list is made.
  const lista = useControlador('LicenciasFiltradas', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Licencias"
      icono="vpn_key_outlined"
      registros={['licencia', 'licencias']}
      pista="Buscar clave, producto o cliente"
      alta={
        tienePermiso('acc.licencias.crear')
          ? { etiqueta: 'Agregar licencia', ruta: '/agregar-licencia' }
          : undefined
      }
      nombre={conClave}
      completas
      dibujar={dibujar}
      alAbrir={abrir}
      vacio={{
        titulo: 'No hay licencias',
        mensaje: 'Aquí verás cada clave que vendes: quién la tiene, en qué equipo y cuándo vence.',
      }}
    />
  )
})
