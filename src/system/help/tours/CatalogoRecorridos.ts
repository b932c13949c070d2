import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { hayAjusteGeneral } from '#features/settings/puertas'
import { moduloListo } from '#nav/access/moduloListo'
import { cumple, veTodasLasVentas } from '#nav/access/permisos'
import { buscarPagina, comoSeMuestra, seLeOfrece } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { seVe } from './buscarAncla'
import type { PasoRecorrido, Recorrido } from './Recorrido'
import { recorridoPrimerArticulo } from './recorridoPrimerArticulo'
import { boton, campo, empiezaCon, mosaico, SECCIONES } from './selectores'

/**
 * Serves as the sign that one step is done and as the anchor of the next: abrir_vender is over
 * once this field is seen, and agregar_producto then points at it. The .captura in front keeps it
 * from matching a search field outside that container.
 */
const BUSCADOR_VENTA = '.captura [data-control=buscador]'
/**
 * Two steps end when this button is seen, and the third points at it. Whoever already has a file
 * on the screen therefore has both the download and the choice of file behind him, without having
 * done them in the tour.
 */
const IMPORTAR = boton('Importar filas válidas')
/** Whoever owes several chooses one of them first. */
const NOTA_O_MONTO = `[role=grid][aria-label=notas], ${campo('monto')}`

/** A step over the tile that leads to the rest. */
const abre = (clave: string, tarjeta: string, titulo: string, cuerpo: string, hecho: () => boolean) =>
  ({
    clave,
    titulo,
    cuerpo,
    ancla: mosaico(tarjeta),
    enInicio: true,
    hecho,
  }) satisfies PasoRecorrido

/**
 * Without a ControladorVenta in the registry the count is 0 and the answer false, so the step can
 * be asked about before any sale is open. It looks at the sale as it is now: one line makes it
 * true, and taking that line out makes it false again.
 */
const hayLineas = () => (buscarOpcional('ControladorVenta')?.actual.lineas.length ?? 0) > 0

/**
 * Steps run in the order of their array. Within a tour each clave has to be different: the layer
 * remembers by clave whether somebody has begun a step, so a second step with the same one would
 * count as begun from the start. Ids are used elsewhere as well: recibir looks for
 * "primera_venta", and buscarRecorrido treats "primer_articulo" apart. The entry for the first
 * article serves for listing and filtering, since buscarRecorrido builds that tour anew with the
 * giro of the shop.
 */
const EN_VIVO: readonly Recorrido[] = [
  {
    id: 'primera_venta',
    titulo: 'Tu primera venta',
    icono: 'point_of_sale',
    ruta: '/crear-venta',
    fin: ['venta.crear'],
    hito: 'Ya sabes hacer tu primera venta.',
    pasos: [
      {
        ...abre(
          'abrir_vender',
          'Nueva Venta',
          'Abre Nueva Venta',
          'Toca la tarjeta Nueva Venta (o la pestaña Crear abajo) para abrir tu caja.',
          seVe(BUSCADOR_VENTA),
        ),
        tambien: `${SECCIONES} ${boton('Crear')}`,
      },
      {
        clave: 'agregar_producto',
        titulo: 'Agrega un producto',
        cuerpo:
          'Escribe el nombre o escanea el código de barras y elige un artículo para sumarlo al carrito.',
        ancla: BUSCADOR_VENTA,
        pagina: '/crear-venta',
        hecho: hayLineas,
      },
      {
        clave: 'cobrar',
        titulo: 'Cobra tu venta',
        cuerpo: 'Toca Cobrar para elegir la forma de pago y ver tu primer ticket.',
        ancla: boton('Cobrar'),
        pagina: '/crear-venta',
      },
    ],
  },
  recorridoPrimerArticulo(''),
  {
    id: 'primer_corte',
    titulo: 'Tu primer corte de caja',
    icono: 'account_balance_wallet_outlined',
    color: '#0f766e',
    ruta: '/',
    fin: ['corte_realizado'],
    // One of the two is enough: seeing all sales, or being able to charge. The route of this tour
    // is the home page, so the check of the page says little about the cut itself, and this
    // condition has to.
    posible: () => veTodasLasVentas() || puedeCobrar(),
    hito: 'Ya sabes hacer tu corte de caja.',
    pasos: [
      {
        clave: 'abrir_caja',
        titulo: 'Abre tu resumen de corte',
        cuerpo:
          'Toca el resumen de Corte arriba en Inicio para ver las ventas y el dinero desde tu último corte.',
        ancla: boton('Resumen de corte'),
        enInicio: true,
        hecho: seVe(boton('Realizar corte')),
      },
      {
        clave: 'cerrar_corte',
        titulo: 'Revisa y realiza el corte',
        cuerpo:
          'Verifica el desglose de efectivo, tarjeta y abonos, y toca Realizar corte para cerrar el turno.',
        ancla: boton('Realizar corte'),
        sobreVentanas: true,
      },
    ],
  },
  {
    id: 'importar_excel',
    titulo: 'Importar catálogo desde Excel',
    icono: 'upload_file_outlined',
    color: '#16a34a',
    ruta: '/importar-productos',
    fin: ['articulo.importar'],
    hito: '¡Catálogo importado desde Excel!',
    pasos: [
      {
        clave: 'descargar_plantilla',
        titulo: 'Descarga la plantilla',
        cuerpo:
          'Descarga el archivo ejemplo en Excel (.xlsx) o CSV. Si ya exportaste desde Eleventa o SICAR también puedes usarlo.',
        ancla: boton('Descargar plantilla'),
        evento: 'plantilla_descargada',
        hecho: seVe(IMPORTAR),
      },
      {
        clave: 'elegir_archivo_excel',
        titulo: 'Elige tu archivo',
        cuerpo:
          'Selecciona tu Excel o CSV para revisar la vista previa y detectar errores por fila antes de cargar.',
        ancla: empiezaCon('Elegir archivo'),
        hecho: seVe(IMPORTAR),
      },
      {
        clave: 'confirmar_importacion',
        titulo: 'Importa tus productos',
        cuerpo: 'Confirma para subir el catálogo. Si algo no queda como querías puedes usar Deshacer última.',
        ancla: IMPORTAR,
      },
    ],
  },
  {
    id: 'datos_negocio',
    titulo: 'Datos de tu negocio y ticket',
    icono: 'storefront_outlined',
    color: '#4f46e5',
    ruta: '/datos-empresa',
    fin: ['datos_empresa_guardados'],
    hito: 'Datos del negocio actualizados.',
    pasos: [
      {
        clave: 'capturar_nombre_negocio',
        titulo: 'Nombre, teléfono y dirección',
        cuerpo:
          'Captura el nombre comercial y los datos de contacto que saldrán en tus tickets y cotizaciones.',
        ancla: campo('nombreEmpresa'),
      },
      {
        clave: 'subir_logo_negocio',
        titulo: 'Sube tu logo (opcional)',
        cuerpo: 'Agrega el logotipo de tu negocio para personalizar tus comprobantes y PDFs.',
        ancla: campo('logo'),
      },
      {
        clave: 'guardar_datos_negocio',
        titulo: 'Guarda los cambios',
        cuerpo: 'Toca Guardar datos para actualizar la información de tu negocio al instante.',
        ancla: boton('Guardar datos'),
      },
    ],
  },
  {
    id: 'configurar_impresora',
    titulo: 'Configura tu impresora de tickets',
    icono: 'print_outlined',
    color: '#0d9488',
    ruta: '/modulo-impresoras-bluetooth',
    fin: ['impresora_configurada'],
    hito: 'Impresora configurada y lista.',
    pasos: [
      {
        clave: 'elegir_tipo_impresora',
        titulo: 'Elige conexión y ancho',
        cuerpo: 'Selecciona Bluetooth, Red o Sistema (las USB), y el ancho de tu papel (58 mm u 80 mm).',
        ancla: '[aria-label=Destino]',
      },
      {
        clave: 'probar_impresora',
        titulo: 'Conecta y haz una prueba',
        cuerpo:
          'Busca tu impresora o guarda la conexión y envía una prueba rápida para verificar que salga legible.',
        ancla: boton('Imprimir prueba'),
      },
    ],
  },
  {
    id: 'primer_cliente_credito',
    titulo: 'Tu primer cliente y crédito',
    icono: 'person_add_outlined',
    color: '#0891b2',
    ruta: '/agregar-cliente',
    fin: ['cliente.crear'],
    hito: 'Cliente guardado correctamente.',
    pasos: [
      abre(
        'abrir_clientes',
        'Clientes',
        'Abre Clientes',
        'Toca la tarjeta Clientes en el inicio para administrar tu cartera y cobranza.',
        () => /^\/(menu-principal-clientes|listar-clientes|agregar-cliente)/.test(navegador.rutaActual),
      ),
      {
        clave: 'capturar_cliente_nombre',
        titulo: 'Nombre del cliente',
        cuerpo: 'Escribe el nombre o razón social del cliente y su teléfono para enviarle estados de cuenta.',
        ancla: campo('alias'),
        pagina: '/agregar-cliente',
      },
      {
        clave: 'capturar_cliente_credito',
        titulo: 'Límite de crédito',
        cuerpo:
          'Pon 0 si solo compra de contado, o un límite mayor a 0 para habilitar ventas a crédito y abonos.',
        ancla: campo('credito'),
      },
      {
        clave: 'guardar_cliente',
        titulo: 'Guarda el cliente',
        cuerpo: 'Toca Guardar cliente para tenerlo listo al cobrar en Nueva Venta.',
        ancla: boton('Guardar cliente'),
      },
    ],
  },
  {
    id: 'primer_respaldo',
    titulo: 'Guarda un respaldo',
    icono: 'backup_outlined',
    color: '#059669',
    ruta: '/configuracion-general',
    ajuste: 'respaldo',
    fin: ['respaldo_completado'],
    hito: 'Tu respaldo quedó guardado.',
    // The page is everybody's, and only the owner takes the shop's data along.
    posible: () => hayAjusteGeneral('respaldo'),
    pasos: [
      {
        clave: 'abrir_respaldo',
        titulo: 'Respalda tu información',
        cuerpo:
          'Desde aquí puedes exportar un respaldo cifrado con contraseña o respaldar en la nube para no perder tus datos.',
        ancla: campo('respaldo'),
      },
    ],
  },
  {
    id: 'cobrar_abono',
    titulo: 'Cobra un abono (Cobranza)',
    icono: 'payments_outlined',
    color: '#0284c7',
    ruta: '/cobranza',
    fin: ['venta.abono', 'venta.liquidar'],
    hito: 'Abono registrado correctamente.',
    // The last step needs a balance to pay off, so the tour is offered only if somebody owes
    // something. A balance of 0 or less doesn't count: 0, -50 and 120 give true because of the
    // last one, 0 and -50 alone give false. If the customer list isn't registered it is taken as
    // empty, and the tour stays away instead of failing. One debtor settles it, as some stops at
    // the first match.
    posible: () =>
      (buscarOpcional('ListaClientes')?.todos ?? []).some(({ deudaCliente }) => deudaCliente > 0),
    pasos: [
      abre(
        'abrir_cobranza',
        'Cobranza',
        'Abre Cobranza',
        'Toca la tarjeta Cobranza en Inicio para ver los clientes con saldo pendiente.',
        seVe(boton('Abonar')),
      ),
      {
        clave: 'elegir_deudor',
        titulo: 'Elige al cliente o toca Abonar',
        cuerpo: 'Selecciona un cliente con saldo pendiente o pulsa Abonar arriba para abrir el cobro.',
        ancla: boton('Abonar'),
        pagina: '/cobranza',
        hecho: seVe(NOTA_O_MONTO),
      },
      {
        clave: 'registrar_abono',
        titulo: 'Registra el abono',
        cuerpo:
          'Elige la nota, captura el monto recibido, o toca Liquidar si paga todo, y confirma para rebajar el saldo.',
        ancla: NOTA_O_MONTO,
      },
    ],
  },
  {
    id: 'personalizar_modulos',
    titulo: 'Personaliza tus módulos',
    icono: 'extension_outlined',
    color: '#0f766e',
    ruta: '/modulos-vavo',
    fin: ['modulo_vavo_cambiado'],
    hito: 'Módulos de tu negocio actualizados.',
    pasos: [
      abre(
        'abrir_modulos',
        'Módulos',
        'Abre Módulos',
        'Toca la tarjeta Módulos (rompecabezas) en Inicio para encender o apagar herramientas.',
        seVe(boton('Tipo de negocio')),
      ),
      {
        clave: 'elegir_giro_modulos',
        titulo: 'Elige o ajusta tu giro',
        cuerpo:
          'Aquí seleccionas el giro de tu negocio para activar automáticamente las herramientas recomendadas.',
        ancla: boton('Tipo de negocio'),
        pagina: '/modulos-vavo',
      },
      {
        clave: 'activar_modulo_vavo',
        titulo: 'Enciende solo lo que usas',
        cuerpo:
          'Busca cualquier función (promos, crédito, tallas, báscula) y activa su interruptor para verla en tu menú.',
        // Nearly every page has a search.
        ancla: boton('Buscar módulo…'),
      },
    ],
  },
]

/**
 * One name for the page that is asked about and the page that is led to, so that the getter of
 * compat_auto can't check one and return another.
 */
const COMPATIBILIDAD = '/compatibilidad-articulos'

/** Read one step after the other: they begin with a module that may still be off. */
const PARA_LEER: readonly Recorrido[] = [
  {
    id: 'activar_promo',
    titulo: 'Armar una promo Buen Fin',
    icono: 'sell_outlined',
    color: '#d97706',
    ruta: '/modulos-vavo',
    // Comes on top of the check of the page: a user who may open the modules page still doesn't
    // see this tour while moduloListo says no. The steps have no ancla, so the layer draws no ring
    // and cuts no hole for them, and they never count as far away, whatever page is open.
    posible: () => moduloListo('promociones'),
    pasos: [
      {
        clave: 'modulos',
        titulo: 'Enciende Campañas',
        cuerpo: 'Abre Módulos del negocio y activa Campañas y promos. Sin eso ninguna oferta baja el precio.',
      },
      {
        clave: 'alta_promo',
        titulo: 'Crea el descuento',
        cuerpo:
          'Pon un nombre claro, agrega los productos y di cuánto baja cada uno, en porcentaje o en precio. Con una fecha final caduca sola.',
      },
      {
        clave: 'cobro_promo',
        titulo: 'Aplícala al cobrar',
        cuerpo: 'En Nueva Venta no haces nada más: cada producto de la campaña sale con su precio de oferta.',
      },
    ],
  },
  {
    id: 'garantia_credito',
    titulo: 'Crédito con garantía',
    icono: 'verified_user_outlined',
    color: '#2563eb',
    ruta: '/modulos-vavo',
    // The name passed here is the module's, and it only happens to equal the id of the tour:
    // activar_promo asks for "promociones" and apartado_ropa for "apartado". Changing the id
    // affects who looks the tour up, changing this name affects whether it is offered.
    posible: () => moduloListo('garantia_credito'),
    pasos: [
      {
        clave: 'mod_garantia',
        titulo: 'Activa Garantía',
        cuerpo:
          'En Módulos enciende Crédito y Garantía en crédito. Así al cobrar a crédito pedirá la garantía.',
      },
      {
        clave: 'cobrar_credito',
        titulo: 'Cobra a crédito',
        cuerpo: 'Al cobrar elige crédito; describe la garantía (queda solo en este equipo) y confirma.',
      },
    ],
  },
  {
    id: 'apartado_ropa',
    titulo: 'Apartado de ropa',
    icono: 'checkroom',
    color: '#9333ea',
    ruta: '/modulos-vavo',
    // Asked again each time the offered tours are listed, with no answer kept in between. It
    // decides about the offer alone: the steps below have no hecho, so no condition on the screen
    // marks one of them as done.
    posible: () => moduloListo('apartado'),
    pasos: [
      {
        clave: 'mod_apartado',
        titulo: 'Activa Apartado',
        cuerpo:
          'En Módulos enciende Apartado (y Tallas si usas variantes). Luego podrás registrar anticipos.',
      },
      {
        clave: 'alta_apartado',
        titulo: 'Registra el anticipo',
        cuerpo:
          'Elige al cliente y lo que se lleva, y captura su anticipo (mínimo 20 %). El resto queda pendiente del cliente.',
      },
    ],
  },
  {
    id: 'compat_auto',
    titulo: 'Compatibilidad automotriz',
    icono: 'directions_car_outlined',
    color: '#475569',
    // It begins with switching its module on: until then its page is shut.
    get ruta() {
      // Worked out on every read. With the module off the page isn't offered and the tour leads to
      // the modules; once it is on, the same tour leads to the page itself. It has to stay a
      // getter on the original object: copying the tour with a spread would freeze the route at
      // its value of that moment.
      return seLeOfrece(COMPATIBILIDAD) ? COMPATIBILIDAD : '/modulos-vavo'
    },
    pasos: [
      {
        clave: 'mod_compat',
        titulo: 'Activa Compatibilidad',
        cuerpo: 'En Módulos enciende Compatibilidad (auto). Sirve para agrupar refacciones por vehículo.',
      },
      {
        clave: 'grupo',
        titulo: 'Arma el grupo',
        cuerpo:
          'El nombre es el vehículo, con marca y modelo; agrega los productos que le quedan. Al buscar, salen juntos.',
      },
    ],
  },
]

/** All that run on the real screens, whoever works here. */
export const recorridosEnVivo = (): readonly Recorrido[] => EN_VIVO

/**
 * Spreads the arrays, not the tours, so these are the same objects and the getter of compat_auto
 * goes on working. The order here is the order in which tours are offered, those on real screens
 * first. Ids must be unique across both lists, since a search by id stops at the first match.
 */
const TODOS = [...EN_VIVO, ...PARA_LEER]

/** Some pages open for everybody, and only let some do anything there: home and menus lead just these to them. */
const hayCamino = (ruta: string) => {
  // A route that belongs to no page gives undefined here. The comparison below comes first for
  // that reason: such a tour is left out of the offer, and comoSeMuestra is never called without a
  // page.
  const lugar = buscarPagina(ruta)
  // All three have to hold, and the route judged is the one the tour has right now. For
  // compat_auto with its module off that is the modules page, so whoever isn't offered that page
  // isn't offered the tour either. A tour that passes here can still be held back by its posible;
  // one without a posible needs nothing more.
  return lugar !== undefined && seLeOfrece(ruta) && cumple(comoSeMuestra(lugar, {}))
}

/** The tours that whoever works here can follow to the end. */
export const recorridosOfrecidos = (): readonly Recorrido[] =>
  TODOS.filter(({ ruta, posible }) => hayCamino(ruta) && (posible?.() ?? true))

/** In the words of the trade, where there are such. */
export const buscarRecorrido = (id: string): Recorrido | undefined =>
  id === 'primer_articulo'
    ? recorridoPrimerArticulo(buscar('ServicioModulos').giro ?? '')
    : TODOS.find(recorrido => recorrido.id === id)
