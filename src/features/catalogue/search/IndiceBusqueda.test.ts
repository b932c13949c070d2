/*
 * Checks which products a search finds, in what order, and that an index kept through changes
 * answers like a new one. Small catalogues are made in memory and passed to buscar, whose answer
 * mostly goes through losPedidos, which empties it when nothing had all that was asked. Most
 * groups share one IndiceBusqueda among their cases, so its remembered forms, terms and tables are
 * exercised too. Every change makes a new array, because the index recognises a list by identity.
 */
import { describe, expect, it } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { leerVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { nuevoUuid } from '#data/database/ids'
import { IndiceBusqueda, losPedidos } from './IndiceBusqueda'

/**
 * Counts on through all tests, so that no two products made here share an id by chance. The index
 * keeps forms by id and takes two lists for versions of one catalogue when their first or last ids
 * agree.
 */
let numero = 0
const articulo = (campos: Partial<Record<keyof Articulo, unknown>> | string): Articulo =>
  leerArticuloJson({ idArticulo: ++numero, ...(typeof campos === 'string' ? { nombre: campos } : campos) })

const nombres = (lista: readonly Articulo[]) => lista.map(a => a.nombre)

describe('what a search finds', () => {
  const indice = new IndiceBusqueda()
  // A plain string is the name of the product. A typed number of nine digits or more counts as a
  // code and nothing else: 7501055300075 is found as a barcode but not as a word of a name.
  // 43211500 has eight, so it goes on to the words, where claveProdServ is noted.
  const casos: [consulta: string, producto: Parameters<typeof articulo>[0], halla: boolean][] = [
    ['desarmdor', 'Destornillador plano', true],
    ['indoro', 'Taza de baño blanca', true],
    ['breaker 20', 'Pastilla termomagnética 20 A', true],
    ['5w 30', 'Aceite sintético 5W30', true],
    ['15 w 40', 'Aceite mineral 15W-40', true],
    ['5w30', 'Huevo 30 pzas', false],
    ['bosch', { nombre: 'Bujía', etiquetas: [{ idEtiqueta: 1, nombreEtiqueta: 'Bosch' }] }, true],
    ['DS-2CE16D0T', 'Cámara DS 2CE16D0T 2MP', true],
    ['1-1/2', 'Tubo PVC 1 1/2 pulg', true],
    ['1-1/2', 'Tubo PVC 38mm', true],
    ['perico 1/2', 'Llave ajustable 13 mm', true],
    ['perico 1/2', 'Llave ajustable 3/4', false],
    ['camra dahua', 'Cámara domo Dahua 2MP', true],
    ['camra dahua', 'Cámara Hikvision 2MP', false],
    ['disco de corte', 'DISCO CORTE METAL 4-1/2"', true],
    ['glatina', 'Gelatina de fresa', true],
    ['uqeso', 'Queso panela', true],
    ['papass', 'Papas fritas', true],
    ['chicarron', 'Galletas tamaño chico', false],
    ['plomeria', 'Soldadura para plomero', true],
    ['jabon d', 'Jabón de tocador rosa', true],
    ['jabon d', 'Jabón rosa', false],
    ['pasta par', 'Pasta para sopa', true],
    ['tornillo de 1/4 por 2', 'Tornillo hexagonal 1/4" x 2"', true],
    ['pija de un cuarto', 'Pija 1/4"', true],
    ['tornillo de 1/4 por 2', 'Tornillo hexagonal 3/8" x 3"', false],
    ['codo de tres cuartos', 'Codo PVC 3/4"', true],
    ['codo de dos pulgadas', 'Codo PVC 2"', true],
    ['tubo de pulgada y cuarto', 'Tubo PVC 1 1/4"', true],
    ['codo trescuartos', 'Codo PVC 3/4"', true],
    ['codo tres cuartos', 'Codo PVC 1/4"', false],
    ['frijol tres cuartos de kilo', 'Frijol 750 g', true],
    ['llave 10', 'PERICO 10"', true],
    ['perico 10', 'Llave allen 10"', false],
    ['radio', 'Baofeng UV-5R', true],
    ['baofeng', 'Radio de dos vías', false],
    ['cable calibre 12', 'Cable THW12 rojo', true],
    ['cable thw', 'Cable THW12 rojo', true],
    ['cctv', 'Cámara Dahua 2MP', true],
    ['walkie', 'Radio de dos vías', true],
    ['walkietalkie', 'Radio de dos vías', true],
    ['stilson', 'Llave para tubo 14"', true],
    ['percutor', 'Rotomartillo SDS', true],
    ['plomero', 'Llave stilson 14"', true],
    ['cable cable', 'Cable UTP', true],
    ['camara camra', 'Cámara domo Dahua 2MP', true],
    ['camara 1080p', 'Cámara 1080', true],
    ['manos libres', 'Diadema con cable', true],
    ['domo 4mp', 'Domo 4 MP', true],
    ['domo 4mp', 'Domo 4megapixel', true],
    ['domo 4mp', 'Domo 8 MP', false],
    ['4mp', 'Domo 4MP', true],
    ['4mp', { nombre: 'Domo', sku: '4-MP' }, true],
    ['cat6', 'Cable CAT6', true],
    ['refresco 2.5', 'Refresco de cola 2.5 L', true],
    ['refresco 2.5', 'Refresco de cola 25 pzas', false],
    ['comida para perro', 'Croquetas adulto 2 kg', true],
    ['7501055300075', { nombre: 'Refresco', codigoBarras: '7501055300075' }, true],
    ['7501055300075', { nombre: 'Caja 7501055300075' }, false],
    ['43211500', { nombre: 'Laptop', claveProdServ: '43211500' }, true],
    ['ferreteria', { nombre: 'Clavo', descripcion: '<p>Para <b>ferretería</b></p>' }, false],
    ['a-12', { nombre: 'Clavo', ubicacion: 'A-12' }, true],
    ['pasillo a', { nombre: 'Clavo', ubicacion: 'Pasillo A' }, true],
  ]
  it.each(casos)('"%s" in %o: %s', (consulta, producto, halla) => {
    const lista = [articulo(producto), articulo('Escoba')]
    // The broom must stay out even when the other product is found. A false case doesn't mean that
    // buscar came back empty: it may answer "cerca" with near misses, which losPedidos drops.
    expect(nombres(losPedidos(indice.buscar(lista, consulta)))).toEqual(halla ? [lista[0]!.nombre] : [])
  })

  it('finds a word with a slip also where another one begins so', () => {
    const lista = ['Salsa cátsup', 'Salchicha de pavo'].map(articulo)
    expect(indice.buscar(lista, 'salcicha').articulos[0]).toBe(lista[1])
  })

  it('looks into descriptions when asked', () => {
    const lista = [articulo({ nombre: 'Clavo', descripcion: '<p>Para <b>ferretería</b></p>' })]
    // Forms with descriptions are kept in a map of their own, so asking for them doesn't change
    // what a plain search of the same record finds.
    expect(indice.buscar(lista, 'ferreteria', { incluirDescripcion: true }).articulos).toHaveLength(1)
  })

  it('keeps everything in its order without a search', () => {
    const lista = ['Zapata', 'Anillo'].map(articulo)
    // A blank search returns the list before anything is scored, so not even the default order by
    // name applies.
    expect(losPedidos(indice.buscar(lista, '  '))).toEqual(lista)
  })
})

describe('the order of what was found', () => {
  const indice = new IndiceBusqueda()

  it('puts the name itself first, then what is in stock, then by name', () => {
    const lista = [
      articulo({ nombre: 'Cable para micrófono', stock: 3 }),
      articulo({ nombre: 'Cable', stock: 0 }),
      articulo({ nombre: 'Cable UTP', stock: 0 }),
      articulo({ nombre: 'Cable coaxial', stock: 3 }),
      articulo({ nombre: 'Caja de registro', stock: 3 }),
    ]
    // "Cable" is the whole name that was asked for and gets NOMBRE_ENTERO, which outweighs the
    // stock of the others. Of the two with stock 3 the name decides.
    expect(nombres(losPedidos(indice.buscar(lista, 'cable')))).toEqual([
      'Cable',
      'Cable coaxial',
      'Cable para micrófono',
      'Cable UTP',
      'Caja de registro',
    ])
  })

  it('puts what has a price before an equally good one without, however short its name and full its shelf', () => {
    const lista = [
      articulo({ nombre: 'Leche', stock: 8, precioVenta: 0 }),
      articulo({ nombre: 'Leche entera Lala 1 L', stock: 0, precioVenta: 28 }),
      articulo({ nombre: 'Leche', stock: 0, precioVenta: 24 }),
    ]
    const precios = (texto: string, paraVender = false) =>
      indice.buscar(lista, texto, { paraVender }).articulos.map(a => a.precioVenta)
    // The word is only begun, so no product earns the points for its whole name and the price
    // decides.
    expect(precios('lech')).toEqual([24, 28, 0])
    // Whoever receives or counts means what is called so.
    expect(precios('leche')).toEqual([24, 0, 28])
    // With paraVender, a whole name counts only where ventajas is above zero, so the unpriced
    // "Leche" falls behind the one at 28. The text is the same as in the search before: paraVender
    // has to be part of the key of the last result, or the old order would come back.
    expect(precios('leche', true)).toEqual([24, 28, 0])
  })

  it.each([
    ['cople 1"', 'Cople PVC 25 mm', ['Conector 1"', 'Copla 1"']],
    ['poliducto 1/2', 'Poliducto naranja 1/2"', ['Codo conduit 1/2"', 'Manguera 1/2"']],
    ['cople 1', 'Cople PVC 1"', ['Cople conduit 1 1/2"', 'Cople conduit 1/2"']],
  ])('puts what was typed before what only a synonym finds: %s', (consulta, pedido, otros) => {
    // The others stand first in the list and have stock, so only the match itself can bring the
    // typed product to the top. What is found through another form of the search loses
    // CON_OTRO_NOMBRE, 45 points.
    const lista = [...otros.map(nombre => articulo({ nombre, stock: 9 })), articulo(pedido)]
    expect(losPedidos(indice.buscar(lista, consulta))[0]!.nombre).toBe(pedido)
  })

  it('compares names by their characters', () => {
    const lista = ['Ábaco x', 'abrazadera x', 'Abrazadera x'].map(articulo)
    // Were accents ignored, "Ábaco" would lead, as "aba" comes before "abr".
    expect(nombres(losPedidos(indice.buscar(lista, 'x')))).toEqual([
      'abrazadera x',
      'Abrazadera x',
      'Ábaco x',
    ])
  })

  it('guesses at a typed code that no product has', () => {
    const lista = [
      articulo({ nombre: 'Refresco', codigoBarras: '7501055300075' }),
      articulo({ nombre: 'Llave', sku: 'TRU-10025' }),
      articulo({ nombre: 'Perno 12 mm' }),
    ]
    const buscar = (consulta: string) => nombres(losPedidos(indice.buscar(lista, consulta)))
    expect(buscar('750105530')).toEqual(['Refresco'])
    expect(buscar('75O1055')).toEqual(['Refresco'])
    expect(buscar('tru-1025')).toEqual(['Llave'])
    expect(buscar('tru-100')).toEqual(['Llave'])
    expect(buscar('12mm')).toEqual(['Perno 12 mm'])
    // "parecido" is reached in two ways: 75O1055, with a letter O, resembles a barcode, while
    // "parno" is a slip in a word. "12mm" is answered by words before any code is guessed at.
    expect(['7501055', '75O1055', '12mm', 'parno'].map(q => indice.buscar(lista, q).como)).toEqual([
      'codigo',
      'parecido',
      'palabras',
      'parecido',
    ])
  })

  it('finds the codes that half a code begins, first and alone', () => {
    const codigos = ['FER-04012', 'FER-00129', 'FER-00121', 'X-FER0012', 'FER-0013']
    const lista = codigos.map(sku => articulo({ nombre: `Pieza ${sku.length}`, sku }))
    const hallados = losPedidos(indice.buscar(lista, 'FER-0012'))
    // X-FER0012 only contains the code, and those are added just while the module "compatibilidad"
    // is in use. The order is that of the codes, not of the list, where 00129 stands before 00121.
    expect(hallados.map(a => a.sku)).toEqual(['FER-00121', 'FER-00129'])
  })

  it.each([
    ['azucar 1kg', 'Azúcar estándar 1 kg'],
    ['crv filtro aire', 'Filtro de aire Honda CR-V 2015'],
    ['42', { nombre: 'Queso panela', plu: 42 }],
    ['4011', { nombre: 'Plátano', plu: 4011 }],
  ] as const)('finds %s', (consulta, producto) => {
    // The first two are decoys: "1kg" must not match "11 kg". A plu is no code here but is noted
    // among the words with an asterisk, as in "*42".
    const lista = [articulo('Azúcar 11 kg'), articulo('Filtro Civic'), articulo(producto)]
    expect(losPedidos(indice.buscar(lista, consulta))).toEqual([lista[2]])
  })

  it('follows a catalogue from one change to the next', () => {
    const antes = ['Martillo', 'Pinza', 'Martillo de bola'].map(articulo)
    expect(nombres(losPedidos(indice.buscar(antes, 'martillo')))).toEqual(['Martillo', 'Martillo de bola'])
    // Only the stock differs, so the form made before is used again although the record is a new
    // object. The new name below forces a new form under the same id.
    const vendido = antes.map((a, i) => (i === 2 ? { ...a, stock: 5 } : a))
    const renombrado = vendido.map((a, i) => (i === 1 ? { ...a, nombre: 'Martillo chico' } : a))
    expect(nombres(losPedidos(indice.buscar(vendido, 'martillo b')))).toEqual(['Martillo de bola'])
    expect(nombres(losPedidos(indice.buscar(renombrado, 'martillo c')))).toEqual(['Martillo chico'])
  })
})

describe('after any change it finds what a new index would', () => {
  it.each([11, 22, 33])('in a shop of random products (%i)', semilla => {
    let x = semilla
    // Gives 0 to n - 1, and the same series for the same seed, so a failure can be repeated.
    // Math.imul keeps the product within 32 bits, the mask keeps it from being negative, and the
    // shift drops the low bits, which vary least. From seed 11, x becomes 1401261800, shifted
    // 5473678, and hasta(5) gives 3: the first name has four words.
    const hasta = (n: number) => {
      x = (Math.imul(x, 1103515245) + 12345) & 0x7fffffff
      return (x >>> 8) % n
    }
    // Split at each blank, so "1 1/2" and "13 mm" fall apart and numbers meet units and other
    // numbers at random.
    const palabras =
      'cámara domo 4mp cable cal 12 perico llave tubo pvc 1/2" 1 1/2" 13 mm stilson caja balata tsuru 92-17 ñ'.split(
        ' ',
      )
    const frase = (largo: number) =>
      Array.from({ length: largo }, () => palabras[hasta(palabras.length)]).join(' ')
    const nuevo = () => articulo({ nombre: frase(1 + hasta(5)), sku: `S${hasta(500)}`, stock: hasta(2) })
    let lista = Array.from({ length: 60 }, nuevo)
    const indice = new IndiceBusqueda()
    for (let vuelta = 0; vuelta < 60; vuelta++) {
      const cual = hasta(lista.length)
      const { idArticulo, stock } = lista[cual]!
      // Functions, so that only the chosen change is made and draws numbers. In turn: append,
      // insert, remove up to three, put another product under the same id, and change nothing but
      // the stock.
      const cambios = [
        () => [...lista, nuevo()],
        () => lista.toSpliced(cual, 0, nuevo()),
        () => lista.toSpliced(cual, 1 + hasta(3)),
        () => lista.with(cual, { ...nuevo(), idArticulo }),
        () => lista.with(cual, { ...lista[cual]!, stock: stock + 1 }),
      ]
      lista = cambios[hasta(cambios.length)]!()
      for (const consulta of [frase(1 + hasta(3)), `s${hasta(50)}`, 'camra']) {
        const fresco = new IndiceBusqueda().buscar(lista, consulta)
        // The new index has numbered its words afresh and remembers nothing, yet products, order,
        // como and claro must agree. The query stands on both sides only to be shown when they
        // don't.
        expect([consulta, indice.buscar(lista, consulta)]).toEqual([consulta, fresco])
      }
    }
  })
})

it('finds a product by its sizes and colours, as soon as it has them', () => {
  const idUuid = nuevoUuid()
  const [polo, gorra] = [{ ...articulo('Playera polo'), idUuid }, articulo('Gorra azul')]
  const lista = [polo, gorra]
  let todos: VarianteProducto[] = []
  // Has just the two members that the index reads. The getter returns whatever array is current,
  // and a new array is how the index notices a change.
  const variantes = {
    get todos() {
      return todos
    },
    deArticulo: (uuid: string) => todos.filter(v => v.idProducto === uuid),
  }
  const indice = new IndiceBusqueda(undefined, () => variantes as never)
  const hallados = (consulta: string) => nombres(losPedidos(indice.buscar(lista, consulta)))
  // Asked before there are variants, so that an answer is already remembered. The same words must
  // find the polo afterwards, which needs a new table and a new form for the product with that
  // UUID.
  expect(hallados('polo azul g')).toEqual([])
  todos = [{ ...leerVariante({ talla: 'G', color: 'Azul', id: 'v' }), idProducto: idUuid }]
  for (const consulta of ['polo azul g', 'playera g azul', 'playera talla grande'])
    expect(hallados(consulta), consulta).toEqual(['Playera polo'])
})
