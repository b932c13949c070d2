/*
 * Builds the guided tour that leads from the start page to a saved first product. The steps and
 * their order are the same for every trade; tables keyed by the trade supply the words, and some
 * trades get one more step before saving. A trade that a table doesn't know falls back to general
 * words. Steps find their controls by selectors on labels and field names, so renaming one in the
 * form breaks the step that points at it.
 */
import { estaEscrito, seVe } from './buscarAncla'
import type { PasoRecorrido, Recorrido } from './Recorrido'
import { boton, campo, empiezaCon, mosaico, SECCIONES } from './selectores'

/**
 * Changes only wording: the title of three steps and the text of the first. The steps themselves
 * stay the same.
 */
const DE_SERVICIOS = ['estetica', 'informatica']
/**
 * Serves three purposes: the control of the name step, the sign that the form has opened, and the
 * field whose text completes that step.
 */
const NOMBRE = campo('nombre')
/**
 * Matches the beginning of a label, so a button whose label goes on after these words is found as
 * well.
 */
const AGREGAR = empiezaCon('Agregar artículo')

/**
 * Keys are in lower case, as in the other tables here, because the trade is lowered before it is
 * looked up.
 */
const TITULOS: Record<string, string> = {
  estetica: 'Agrega tu primer servicio o producto',
  informatica: 'Agrega tu primer servicio o producto',
  refaccionaria: 'Agrega tu primera refacción',
  ropa: 'Agrega tu primera prenda',
}

/** "Agregar artículo" opens the whole form from the menu, and from the list a short one. */
const EN_CORTA = 'en la ventana corta está en "Más datos"'

/**
 * Stands apart because two trades share it, `abarrotes` and `tiendita`.
 */
const abarrotes = 'Escribe el nombre del producto (ej. "Refresco 600 ml" o "Leche 1 L").'
const AYUDA_NOMBRE: Record<string, string> = {
  abarrotes,
  tiendita: abarrotes,
  refaccionaria: 'Escribe la pieza y aplicación (ej. "Balatas delanteras Versa 2020").',
  ferreteria: 'Escribe el producto y medida (ej. "Cemento gris 50 kg" o "Tornillo 1/4").',
  ropa: 'Escribe la prenda (ej. "Playera básica" o "Pantalón mezclilla").',
  farmacia: 'Escribe el medicamento o producto (ej. "Paracetamol 500 mg caja c/20").',
  central_abasto: 'Escribe el producto a granel o caja (ej. "Jitomate saladet kg" o "Aguacate caja").',
  alimentos: 'Escribe el platillo o bebida (ej. "Torta de pierna" o "Jugo verde 500 ml").',
  estetica: `Escribe el servicio o producto (ej. "Corte caballero" o "Tinte"). Si no lleva inventario, elige "Servicio"; ${EN_CORTA}.`,
  informatica: `Escribe el servicio o refacción (ej. "Mantenimiento laptop" o "SSD 480 GB"). Si no lleva inventario, elige "Servicio"; ${EN_CORTA}.`,
  muebleria: 'Escribe el mueble y acabado (ej. "Sala 3 piezas gris" o "Comedor 6 sillas").',
  papeleria: 'Escribe el artículo (ej. "Cuaderno profesional" o "Pluma negra").',
  estacionamiento:
    'Si vendes extras en caseta (ej. "Lavado rápido" o "Boleto perdido"), captura el nombre aquí.',
}

const servicio = 'Escribe cuánto cobras al público por este servicio o artículo.'
/**
 * Has entries only where the advice differs; the others get the general sentence about price and
 * cost.
 */
const AYUDA_PRECIO: Record<string, string> = {
  central_abasto: `Pon el precio por kilo o caja y, si quieres ver tu utilidad en báscula, agrega el costo; ${EN_CORTA}.`,
  ferreteria: `Pon el precio al público y, si manejas contratistas o bultos, agrega costo y mayoreo; ${EN_CORTA}.`,
  estetica: servicio,
  informatica: servicio,
}

/**
 * Only what differs between trades. The key of the step and its place over windows are set once,
 * where the step is built, and an entry can't replace them.
 */
type Extra = Pick<PasoRecorrido, 'titulo' | 'cuerpo' | 'ancla'>

/**
 * Three trades use this whole, and `farmacia` and `ferreteria` take its selector with words of
 * their own: a change of `ancla` moves the step for five trades.
 */
const escanear: Extra = {
  ancla: campo('codigoBarras'),
  titulo: 'Código de barras y SKU',
  cuerpo: 'Escanea el código de barras con la cámara o el lector para venderlo de un solo toque.',
}
const existencia: Extra = {
  ancla: campo('existencia'),
  titulo: 'Existencia inicial',
  cuerpo: `Captura cuántos kilos, cajas o piezas tienes disponibles y el mínimo para que te avise; ${EN_CORTA}.`,
}
/** The short form has neither: there this button leads to them. */
const MAS_DATOS = boton('Más datos')
/**
 * A comma in a selector means either one: the first finds the control in the whole form, the
 * second the button in the short form. Both should not be there at once, or the step would match
 * two elements. A trade that is missing here gets no extra step.
 */
const EXTRAS: Record<string, Extra> = {
  refaccionaria: {
    ancla: `${empiezaCon('Ficha técnica')}, ${MAS_DATOS}`,
    titulo: 'Ficha de refacción',
    cuerpo: `Opcional: abre Ficha técnica para poner número de parte, marca, gaveta y vehículos compatibles; ${EN_CORTA}.`,
  },
  ropa: {
    ancla: `${boton('Talla')}, ${MAS_DATOS}`,
    titulo: 'Agrega tallas y colores',
    cuerpo: 'Aquí registras tallas, colores y existencia por variante (S, M, L, etc.).',
  },
  farmacia: {
    ancla: escanear.ancla,
    titulo: 'Escanea el código de barras',
    cuerpo: 'Escanea el código de barras de la caja o asigna un SKU para cobrar rápido en mostrador.',
  },
  ferreteria: {
    ancla: escanear.ancla,
    titulo: 'Código de barras y SKU',
    cuerpo: 'Si tiene código de barras o código de proveedor, captúralo aquí para encontrarlo al instante.',
  },
  abarrotes: escanear,
  tiendita: escanear,
  papeleria: escanear,
  central_abasto: existencia,
  muebleria: existencia,
}

/**
 * Commas are taken as thousands separators: "1,250.50" becomes 1250.5 and counts. An empty field
 * gives 0 and other text NaN, and neither is greater than 0, so the price step isn't done yet.
 */
const cuesta = (texto: string) => Number(texto.replaceAll(',', '')) > 0

/** How to add the first product, in the words of the shop's trade. */
export function recorridoPrimerArticulo(deGiro: string): Recorrido {
  // "Ropa" and "ropa" give the same tour; any other difference in spelling ends in the general
  // words.
  const giro = deGiro.toLowerCase()
  const esServicio = DE_SERVICIOS.includes(giro)
  // Undefined for `alimentos`, `estetica`, `informatica`, `estacionamiento` and unknown trades:
  // their tour has 5 steps instead of 6.
  const extra = EXTRAS[giro]
  // Since it has a `fin`, `empezarRecorrido` hands this tour to the controller instead of showing
  // it as a dialog, and opens "/" first because the first step is `enInicio`. The first step is
  // done when either the add button or the name field is seen, so a form that is already open
  // satisfies it too.
  return {
    id: 'primer_articulo',
    titulo: TITULOS[giro] ?? 'Agrega tu primer producto',
    icono: 'add_box_outlined',
    color: '#0284c7',
    ruta: '/agregar-articulo',
    fin: ['articulo.crear', 'articulo.actualizar'],
    hito: 'Ya agregaste tu primer artículo.',
    pasos: [
      {
        clave: 'abrir_productos',
        titulo: 'Abre Productos',
        cuerpo: esServicio
          ? 'Toca Productos para dar de alta tu primer servicio o artículo.'
          : 'Toca la tarjeta Productos (o la pestaña Productos abajo) para abrir tu catálogo.',
        ancla: mosaico('Productos'),
        tambien: `${SECCIONES} ${boton('Productos')}`,
        enInicio: true,
        hecho: seVe(`${AGREGAR}, ${NOMBRE}`),
      },
      {
        clave: 'pulsar_agregar_articulo',
        titulo: 'Toca Agregar artículo',
        cuerpo: 'Pulsa el botón Agregar artículo arriba para abrir la ficha de alta.',
        ancla: AGREGAR,
        pagina: '/listar-articulos',
        hecho: seVe(NOMBRE),
      },
      {
        clave: 'capturar_nombre_articulo',
        titulo: esServicio ? 'Pon el nombre del servicio' : 'Pon el nombre',
        cuerpo:
          AYUDA_NOMBRE[giro] ??
          'Escribe el nombre de tu producto o servicio tal como quieres verlo en el ticket.',
        ancla: NOMBRE,
        sobreVentanas: true,
        hecho: estaEscrito(NOMBRE, texto => texto !== ''),
      },
      {
        clave: 'capturar_precio_articulo',
        titulo: 'Captura el precio',
        cuerpo:
          AYUDA_PRECIO[giro] ??
          `Pon el precio de venta al público (y opcionalmente el costo para calcular tu ganancia; ${EN_CORTA}).`,
        ancla: campo('precio'),
        sobreVentanas: true,
        hecho: estaEscrito(campo('precio'), cuesta),
      },
      ...(extra ? [{ clave: 'capturar_extra_giro', sobreVentanas: true, ...extra }] : []),
      {
        clave: 'guardar_articulo',
        titulo: esServicio ? 'Guarda tu servicio o producto' : 'Guarda tu artículo',
        cuerpo: 'Toca Guardar y listo: ya aparecerá en tu catálogo y en Nueva Venta.',
        ancla: empiezaCon('Guardar'),
        sobreVentanas: true,
      },
    ],
  }
}
