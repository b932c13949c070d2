/*
 * Checks the rules of the wizard that need neither a till nor a database: which modules and
 * products follow from a type, how types are searched, what a suggestion becomes, and which
 * business data are accepted. Many expectations spell out the tables of giros and modulos, so a
 * change there has to be made here as well.
 */
import { describe, expect, it } from 'vitest'
import { interruptoresPorGiro } from '#nav/access/modulos'
import {
  articuloDeSugerido,
  articulosIniciales,
  claveArticuloSugerido,
  leerArticuloSugerido,
} from './articulosSugeridos'
import { type DatosNegocio, revisarDatosNegocio } from './datosNegocio'
import { buscarGiro, filtrarGiros, giros } from './giros'
import { modulosElegidos, modulosExtra, modulosRecomendados } from './modulosAsistente'

// Each row gives the key of a type, the modules it has beyond the base ones, the number of
// starting products and the name of the first.
describe('type of business → modules and products', () => {
  // biome-ignore format: a table
  it.each([
    ['abarrotes', '', 8, 'Huevo'],
    ['tiendita', '', 8, 'Huevo'],
    ['ferreteria', 'credito cambios compatibilidad series kits presentaciones_unidades catalogo_ferretero listas_precios preventa_mostrador envases_retornables', 8, 'Cemento gris 50 kg'],
    ['muebleria', 'credito garantia_credito rutas_cobranza', 4, 'Silla comedor'],
    ['refaccionaria', 'credito cambios compatibilidad series kits ubicacion_gavetas cascos_cambio encargos_mostrador niveles_precio_cliente reparto_domicilio', 8, 'Filtro de aceite motor'],
    ['ropa', 'variantes apartado', 4, 'Playera básica'],
    ['estetica', 'servicios citas agenda_crm', 4, 'Corte caballero'],
    ['alimentos', '', 4, 'Jugo de naranja'],
    ['papeleria', '', 4, 'Cuaderno profesional 100 hojas'],
    ['farmacia', '', 4, 'Alcohol etílico 250 ml'],
    ['central_abasto', 'credito precios_dia venta_rapida despachador consignacion envases_retornables', 8, 'Tomate saladette'],
    ['informatica', 'garantias_composturas credito servicios citas series kits licencias agenda_crm hojas_trabajo tareas etiquetas_cable', 7, 'Mantenimiento preventivo de equipo de cómputo'],
    ['estacionamiento', 'cobro_estacionamiento pensiones_estacionamiento tarifas_estacionamiento', 6, 'Estacionamiento auto por hora'],
    ['otro', '', 0, undefined],
  ])('%s', (giro, recomendados, cuantos, primero) => {
    // Sorting both sides leaves the order of the modules open. Splitting an empty text gives one
    // empty entry instead of none, which filter(Boolean) removes.
    expect(modulosRecomendados(giro).map(m => m.clave).sort()).toEqual(recomendados.split(' ').filter(Boolean).sort())
    // Services come before articles: informatica has 2 and 5, which makes 7, and a service leads.
    const articulos = articulosIniciales(giro)
    expect([articulos.length, articulos[0]?.nombre]).toEqual([cuantos, primero])
  })

  it('keeps what belongs to the type on, whatever else is chosen', () => {
    // The type wins over a refusal: variantes belongs to ropa and stays on despite false, flota is
    // added, and deudas stays off. Comparing the whole map also shows that no other switch moved.
    const elegidos = modulosElegidos('ropa', { variantes: false, flota: true, deudas: false })
    expect(elegidos).toEqual({ ...interruptoresPorGiro('ropa'), flota: true })
    // For parking the choice is left out altogether, so even flota isn't added.
    expect(modulosElegidos('estacionamiento', { flota: true, nueva_venta: true })).toEqual(
      interruptoresPorGiro('estacionamiento'),
    )
    // Of the seven extras, informatica already has credito, garantias_composturas, agenda_crm and
    // tareas by its type; the other three remain, in the order of EXTRAS.
    expect(modulosExtra('informatica').map(m => m.titulo)).toEqual(['Deudas', 'Flota', 'Ahorros'])
    expect(modulosExtra('estacionamiento')).toEqual([])
  })
})

// Rows hold the search, the number of hits and the key of the first. They cover capitals, a word
// found only in a motto, and text with and without accents.
it.each([
  ['', giros.length, 'abarrotes'],
  ['PAPEL', 1, 'papeleria'],
  ['kilo', 1, 'central_abasto'],
  ['Estética', 1, 'estetica'],
  ['ferreteria', 1, 'ferreteria'],
  ['zzz', 0, undefined],
])('searches the types for "%s"', (busqueda, cuantos, primero) => {
  const hallados = filtrarGiros(busqueda)
  expect([hallados.length, hallados[0]?.clave]).toEqual([cuantos, primero])
})

it('describes the product that a suggestion becomes', () => {
  // Comes from a type with porKilo, so its unit is 'kg'; from that follow KGM, KG and the
  // decimals.
  const limon = articulosIniciales('central_abasto').find(({ nombre }) => nombre === 'Limón')!
  expect(articuloDeSugerido(limon)).toMatchObject({
    nombre: 'LIMÓN',
    claveProdServ: '50304100',
    claveUnidad: 'KGM',
    unidadMedida: 'KG',
    permiteDecimales: true,
    tasaIva: '0',
  })
  // No unit is given, so it falls back to 'pza' and later to H87. The numeric rate 0 has to come
  // out as the text '0', and the barcode is trimmed and put in capitals both in the key and in the
  // product.
  const leche = leerArticuloSugerido({ nombre: ' Leche ', codigo_barras: ' 750a', tasa_iva: 0 })
  expect([leche.nombre, claveArticuloSugerido(leche), leche.tasaIva]).toEqual(['Leche', 'ean:750A', '0'])
  expect(articuloDeSugerido(leche)).toMatchObject({ claveUnidad: 'H87', codigoBarras: '750A' })
  // A haircut never runs out.
  expect(
    articulosIniciales('estetica')
      .map(articuloDeSugerido)
      .every(a => a.esServicio),
  ).toBe(true)
  expect(buscarGiro('taller').titulo).toBe('taller')
})

it('sells basic food without VAT from the first day on', () => {
  // Lists the names of the products whose rate is anything but '0'.
  const conIva = (giro: string) =>
    articulosIniciales(giro).flatMap(({ nombre, tasaIva }) => (tasaIva === '0' ? [] : [nombre]))
  expect(conIva('abarrotes')).toEqual(['Refresco 600 ml', 'Sabritas'])
  // Selling by weight sets the rate to '0' before names are looked at, hence 0 for central_abasto.
  // None of the 4 products of alimentos is in BASICOS, so all bear VAT.
  expect([conIva('central_abasto').length, conIva('alimentos').length]).toEqual([0, 4])
})

/**
 * Valid, though untidy: the spaces in the phone number, and the capital and trailing space in the
 * mail address, must not count as errors.
 */
const buenos: DatosNegocio = {
  nombre: 'La Esquina',
  direccion: 'Calle 5',
  telefono: '55 1234 5678',
  telefonoDueno: '5512345678',
  correoDueno: 'Ana@correo.mx ',
}

// Each row replaces some fields of the valid data. 81 characters is one more than a name may have,
// and '551234567' has nine digits. Rows with two faults fix the order of the checks: the address
// is reported before the owner's phone, and that phone before the mail.
it.each<[Partial<DatosNegocio>, string | undefined]>([
  [{}, undefined],
  [{ nombre: '  ' }, 'Escribe el nombre comercial de tu negocio.'],
  [{ nombre: 'x'.repeat(81) }, 'Escribe el nombre comercial de tu negocio.'],
  [{ direccion: '', telefonoDueno: '' }, 'Escribe la dirección del negocio.'],
  [{ telefono: '551234567' }, 'El teléfono de la empresa debe tener 10 dígitos.'],
  [{ telefonoDueno: '1', correoDueno: '' }, 'El teléfono del dueño debe tener 10 dígitos.'],
  [{ correoDueno: 'ana@correo' }, 'Escribe un correo válido del dueño para avisos.'],
  [{ correoDueno: 'ana lopez@correo.mx' }, 'Escribe un correo válido del dueño para avisos.'],
])('tells the first thing that is wrong with the business data: %o', (datos, mensaje) => {
  expect(revisarDatosNegocio({ ...buenos, ...datos })?.mensaje).toBe(mensaje)
})
