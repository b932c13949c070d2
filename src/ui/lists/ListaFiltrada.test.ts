/*
 * Puts small sets of records through search, filters, choices, periods, orders and marks, and
 * compares the keys that are left. Several tests share the list that `crear` builds; the others
 * build one with just the options they are about. Nothing is stored in the list but what the user
 * chose, so each expectation reads getters that derive their answer from the source at that
 * moment. Where the source or the clock changes during a test, MobX observables carry the change
 * to the list.
 */
import { autorun, observable, runInAction } from 'mobx'
import { expect, test, vi } from 'vitest'
import { ListaFiltrada } from './ListaFiltrada'
import { type ClavePeriodo, rangoPeriodo } from './periodosLista'

interface Cliente {
  id: number
  nombre: string
  telefono?: string
  saldo: number
  ruta: string
  alta?: Date
}

const clientes: Cliente[] = [
  { id: 1, nombre: 'Íñigo Núñez', telefono: '3312345678', saldo: 1250.5, ruta: 'Sur' },
  { id: 2, nombre: 'Ana Ruiz', saldo: 0, ruta: '' },
  { id: 3, nombre: 'Óscar Núñez', saldo: 80, ruta: 'Norte' },
]

const crear = (fuente: readonly Cliente[] = clientes) =>
  new ListaFiltrada({
    fuente: () => fuente,
    clave: (c: Cliente) => c.id,
    texto: c => [c.nombre, c.telefono, c.saldo],
    ordenes: {
      como_vienen: { etiqueta: 'Como vienen' },
      nombre: { etiqueta: 'Nombre', por: c => c.nombre },
    },
    filtros: [
      { clave: 'todos', etiqueta: 'Todos', grupo: 'saldo' },
      { clave: 'deben', etiqueta: 'Deben', grupo: 'saldo', pasa: c => c.saldo > 0 },
      { clave: 'al_dia', etiqueta: 'Al día', grupo: 'saldo', pasa: c => c.saldo === 0 },
      { clave: 'telefono', etiqueta: 'Con teléfono', pasa: c => Boolean(c.telefono) },
    ],
    elecciones: [
      { clave: 'ruta', etiqueta: 'Ruta', todos: 'Todas', ninguno: 'Sin ruta', valor: c => c.ruta },
    ],
    // With a date the list never moves namesakes to the front of a search: `buscados` returns the
    // matches in the order they had.
    fecha: c => c.alta,
  })

const ids = (lista: ReturnType<typeof crear>) => lista.visibles.map(c => c.id)

// Every word has to be met, in whatever order: "nunez" leaves 1 and 3, "osc" then only 3. The
// telephone is kept as ten bare digits, so signs, spaces and the prefixes +52 and +52 1 mustn't
// stand in the way.
test.each<[string, number[]]>([
  ['', [1, 2, 3]],
  ['nuñez', [1, 3]],
  ['NUNEZ osc', [3]],
  ['(33) 1234-5678', [1]],
  ['+52 33 1234 5678', [1]],
  ['+52 1 33 1234 5678', [1]],
  ['$1,250.50', [1]],
  ['#33123', [1]],
  ['nadie', []],
])('the search "%s" finds %j', (texto, hallados) => {
  const lista = crear()
  lista.buscar(texto)
  expect(ids(lista)).toEqual(hallados)
})

test('each filter tells what it would show, whatever else is on', () => {
  const lista = crear()
  const [, deben, alDia, telefono] = lista.filtros
  expect(Object.fromEntries(lista.conteos)).toEqual({ todos: 3, deben: 2, al_dia: 1, telefono: 1 })
  lista.alternar(telefono!)
  // Clients 2 and 3 fail the telephone switch alone, so they count only for filters of that group,
  // and the switch itself doesn't let them through. Client 1 passes everything and owes.
  expect(Object.fromEntries(lista.conteos)).toEqual({ todos: 1, deben: 1, al_dia: 0, telefono: 1 })
  lista.alternar(alDia!)
  // Now client 1 is kept out by "al_dia" alone and still counts for "deben"; client 2 is kept out
  // by the switch alone, which he fails; client 3 fails both and counts nowhere.
  expect([ids(lista), lista.conteos.get('telefono'), lista.conteos.get('deben')]).toEqual([[], 0, 1])
  // A group holds one key at a time, so this replaces "al_dia" without switching it off first.
  lista.alternar(deben!)
  expect([ids(lista), lista.tieneFiltro('al_dia')]).toEqual([[1], false])
  lista.limpiar()
  expect([ids(lista), lista.filtrada]).toEqual([[1, 2, 3], false])
})

test('a search tells what a forgotten filter keeps out of sight', () => {
  const lista = crear()
  lista.empezarCon('al_dia')
  lista.buscar('nunez')
  // The search finds 1 and 3, the filter lets only 2 through: two found less none visible.
  expect([ids(lista), lista.fueraDeFiltros]).toEqual([[], 2])
  lista.quitarFiltros()
  expect([ids(lista), lista.busqueda, lista.fueraDeFiltros]).toEqual([[1, 3], 'nunez', 0])
})

// The columns are the search, the filter, and what is left of each. Only what hides client 1 goes:
// "nadie" doesn't find him but "deben" lets him through, so that filter stays; "al_dia" hides him,
// while "nunez" finds him and stays. The empty key matches no filter, and `empezarCon` then does
// nothing.
test.each([
  ['nunez', '', 'nunez', []],
  ['nadie', 'deben', '', ['deben']],
  ['', 'al_dia', '', []],
  ['nadie', 'al_dia', '', []],
  ['nunez', 'al_dia', 'nunez', []],
])(
  'whoever has just made somebody sees him, though "%s" was searched among "%s"',
  (buscado, filtro, busqueda, quedan) => {
    const lista = crear()
    lista.empezarCon(filtro)
    lista.buscar(buscado)
    lista.descubrir(clientes[0]!)
    expect(ids(lista)).toContain(1)
    // The chip without `pasa` is on whenever its group has nothing chosen, so it is left out here.
    const puestos = lista.filtros.filter(uno => uno.pasa && lista.tiene(uno)).map(({ clave }) => clave)
    expect([lista.busqueda, puestos]).toEqual([busqueda, quedan])
  },
)

test('"Todos" of a whole list takes off what else was chosen, but neither the search nor whom it is about', () => {
  const quitar = vi.fn()
  const lista = new ListaFiltrada<Cliente>({
    fuente: () => clientes,
    clave: c => c.id,
    texto: c => [c.nombre],
    fecha: c => c.alta,
    filtros: [
      { clave: 'todos', etiqueta: 'Todos', grupo: 'saldo', deTodo: true },
      { clave: 'deben', etiqueta: 'Deben', grupo: 'saldo', pasa: c => c.saldo > 0 },
    ],
    elecciones: [{ clave: 'ruta', etiqueta: 'Ruta', todos: 'Todas', valor: c => c.ruta }],
    otros: () => [{ etiqueta: 'Ana', pasa: ({ id }) => id !== 2, quitar, seQueda: true }],
  })
  lista.buscar('n')
  expect(lista.tieneFiltro('todos')).toBe(true)
  // `elegir` takes a value that no record has, and names it by the value itself.
  lista.elegir({ clave: 'ruta' }, 'Nadie la tiene')
  lista.fijarPeriodo('hoy')
  expect([lista.visibles.length, lista.tieneFiltro('todos'), lista.conteos.get('todos')]).toEqual([
    0,
    false,
    2,
  ])
  lista.alternar(lista.filtros[0]!)
  expect([lista.visibles.length, lista.tieneFiltro('todos'), lista.busqueda]).toEqual([2, true, 'n'])
  // `alternar` calls `quitar` only on filters without `seQueda`.
  expect(quitar).not.toHaveBeenCalled()
})

test('what lets a whole group through stands first in it, named by its area or not', () => {
  const filtro = (clave: string, grupo?: string, pasa?: () => boolean) => ({
    clave,
    etiqueta: clave,
    grupo,
    pasa,
  })
  const lista = new ListaFiltrada<Cliente>({
    fuente: () => clientes,
    clave: c => c.id,
    texto: () => [],
    filtros: [
      filtro('abiertos', 'estado', () => false),
      filtro('Cualquiera', 'estado'),
      filtro('chicas', 'talla', () => true),
      filtro('con foto', undefined, () => true),
      filtro('grandes', 'talla', () => false),
    ],
  })
  expect(lista.filtros.map(({ etiqueta }) => etiqueta)).toEqual([
    'Cualquiera',
    'abiertos',
    'Todos',
    'chicas',
    'grandes',
    'con foto',
  ])
  lista.empezarCon('abiertos')
  // A second `alternar` would switch the filter off; `empezarCon` leaves one that is on as it is.
  lista.empezarCon('abiertos')
  expect(lista.visibles).toEqual([])
  lista.empezarCon('Cualquiera')
  expect(lista.visibles).toEqual(clientes)
})

test('the values to choose from are those of the records, those without one included', () => {
  const lista = crear()
  const [ruta] = lista.elecciones
  const valores = lista.valores.get('ruta')!
  expect(valores.map(v => v.etiqueta)).toEqual(['Todas', 'Norte', 'Sur', 'Sin ruta'])
  // The first value is empty and lifts the choice. The last is a marker of its own, since an empty
  // one couldn't tell "Sin ruta" from "Todas".
  const vistos = valores.map(({ valor }) => {
    lista.elegir(ruta!, valor)
    return ids(lista)
  })
  expect(vistos).toEqual([[1, 2, 3], [3], [1], [2]])
})

test('values that follow each other are offered so, and one that nobody has foreseen after them', () => {
  const lista = new ListaFiltrada({
    fuente: () => ['Lista', 'Abandonada', 'Enviada', 'En taller'].map(estado => ({ estado })),
    clave: ({ estado }) => estado,
    texto: () => [],
    elecciones: [
      {
        clave: 'estado',
        etiqueta: 'Estado',
        todos: 'Todos',
        valor: ({ estado }) => estado,
        enOrden: ['Enviada', 'En taller', 'Lista'],
      },
    ],
  })
  const etiquetas = lista.valores.get('estado')!.map(({ etiqueta }) => etiqueta)
  // The three foreseen states take places 0 to 2 and "Abandonada" place 3, the length of
  // `enOrden`; by name it would have come first.
  expect(etiquetas).toEqual(['Todos', 'Enviada', 'En taller', 'Lista', 'Abandonada'])
})

// Different values are counted without regard to case, and having none counts as one of them: ""
// and "Norte" make two, "Norte" and "norte" one.
test.each<[string[], boolean]>([
  [['', 'Norte'], true],
  [['Norte', 'Sur'], true],
  [['Norte', 'norte'], false],
  [['', ''], false],
])('of routes %j one can be chosen: %s', (rutas, util) => {
  const lista = new ListaFiltrada<Cliente>({
    fuente: () => rutas.map((ruta, id) => ({ id, nombre: '', saldo: 0, ruta })),
    clave: c => c.id,
    texto: () => [],
    elecciones: [{ clave: 'ruta', etiqueta: 'Ruta', todos: 'Todas', valor: c => c.ruta }],
  })
  expect(lista.eleccionesUtiles.length > 0).toBe(util)
})

test('two of one name are two, and each is called by it, however the others are looked for', () => {
  // The last one's is gone: nobody can tell any more who that was.
  const hojas = ['a', 'b', 'b', '', 'c'].map((de, id) => ({ id, de, nombre: /[ab]/.test(de) ? 'Ana' : '' }))
  // With `id` the values are told apart by `de`, so the two called Ana stay separate, with one and
  // two records. A record without a name counts as having no value even if it has an `id`: "c"
  // falls under "Nadie" beside the empty one.
  const lista = new ListaFiltrada<(typeof hojas)[number]>({
    fuente: () => hojas,
    clave: h => h.id,
    texto: () => [],
    elecciones: [
      { clave: 'de', etiqueta: 'De', todos: 'Todos', ninguno: 'Nadie', valor: h => h.nombre, id: h => h.de },
    ],
  })
  const vistos = lista.valores.get('de')!.map(({ valor, etiqueta }) => {
    lista.elegir({ clave: 'de' }, valor)
    return [etiqueta, lista.nombresDeFiltros, lista.visibles.length]
  })
  expect(vistos).toEqual([
    ['Todos', [], 5],
    ['Ana', ['Ana'], 1],
    ['Ana', ['Ana'], 2],
    ['Nadie', ['Nadie'], 2],
  ])
})

test('an order holds during a search, and a marked record stays marked while another one is looked for', () => {
  // Without `deep: false` the array would hold observable copies, and `remove` further down
  // wouldn't find the client by identity.
  const fuente = observable.array(clientes, { deep: false })
  const lista = crear(fuente)
  lista.ordenar('nombre')
  lista.buscar('nunez')
  expect(ids(lista)).toEqual([1, 3])
  lista.marcar(clientes[0]!)
  lista.buscar('ana')
  lista.marcar(clientes[1]!)
  expect(lista.marcadas.map(c => c.id)).toEqual([1, 2])
  runInAction(() => fuente.remove(clientes[0]!))
  // Marks are kept as keys and looked up among the records there are, so a removed one drops out
  // of `marcadas` by itself.
  expect(lista.marcadas.map(c => c.id)).toEqual([2])
  lista.buscar('')
  // The range starts at the last mark, client 2. By name Ana comes before Óscar, and with client 1
  // gone nothing lies between them.
  lista.marcar(clientes[2]!, true)
  expect(lista.marcadas.map(c => c.id)).toEqual([2, 3])
})

test('who is called just what was typed comes first, unless somebody chose an order', () => {
  const fuente = [
    { id: 1, nombre: 'Fonda Morales', contacto: 'Luis Moreno', saldo: 900 },
    { id: 2, nombre: 'Fonda Moreno', contacto: '', saldo: 50 },
  ]
  const lista = new ListaFiltrada({
    fuente: () => fuente,
    clave: c => c.id,
    texto: c => [c.nombre, c.contacto],
    ordenes: {
      saldo: { etiqueta: 'Mayor saldo', por: c => c.saldo, descendente: true },
      nombre: { etiqueta: 'Nombre', por: c => c.nombre },
    },
  })
  const hallados = () => lista.visibles.map(c => c.id)
  lista.buscar('fonda mor')
  // Nobody is called just "fonda mor", so the larger balance stays first. The full name below
  // finds client 1 too, through his contact, but client 2 bears it and moves up.
  expect(hallados()).toEqual([1, 2])
  lista.buscar(' fonda  MORENO ')
  expect(hallados()).toEqual([2, 1])
  // Only an order other than the first counts as chosen; from here on Morales stays before Moreno.
  lista.ordenar('nombre')
  lista.buscar(' fonda  MORENO ')
  expect(hallados()).toEqual([1, 2])
})

test('whose name begins with what was typed comes before those who have its words somewhere', () => {
  const nombres = ['Arroz 1 kg', 'Arroz 2 kg', 'Arroz 20 kg']
  // Each `sku` has a 2 in it, so "Arroz 1 kg" is found as well. What was typed has to end with a
  // word of the name: "Arroz 20 kg" isn't moved up.
  const fuente = nombres.map((nombre, i) => ({ nombre, sku: `F2${i}` }))
  const lista = new ListaFiltrada({ fuente: () => fuente, clave: a => a.sku, texto: a => [a.nombre, a.sku] })
  lista.buscar('arroz 2')
  expect(lista.visibles.map(a => a.nombre)).toEqual(['Arroz 2 kg', 'Arroz 1 kg', 'Arroz 20 kg'])
})

test('one press marks what is found beside what was marked, and where it could do harm only the next ones', () => {
  const lista = new ListaFiltrada({
    fuente: () => clientes,
    clave: c => c.id,
    texto: c => [c.nombre],
    marcasPorVez: 2,
  })
  const vueltas = [1, 2].map(() => {
    // Read before the press, as it tells what that press will do: three unmarked are more than
    // two, the one left after that isn't.
    const { rotuloMarcar } = lista
    lista.marcarTodos(true)
    return [rotuloMarcar, lista.marcadas.length]
  })
  expect(vueltas).toEqual([
    ['Marcar los siguientes 2', 2],
    ['Marcar todos', 3],
  ])
  lista.marcarTodos(false)
  lista.marcar(clientes[0]!)
  lista.buscar('ana')
  lista.marcarTodos(true)
  expect(lista.marcadas.map(c => c.id)).toEqual([1, 2])
  // Only what is visible loses its mark, here client 2; client 1 was marked outside this search
  // and keeps his.
  lista.marcarTodos(false)
  expect(lista.marcadas.map(c => c.id)).toEqual([1])
})

test('only what goes together is marked, be it one by one, a range or all', () => {
  const todos = [1, 2, 3, 4, 5].map(id => ({ id }))
  const lista = new ListaFiltrada({
    fuente: () => todos,
    clave: uno => uno.id,
    texto: () => [],
    // The first mark decides whether odd or even ones may follow; while there is none, only odd
    // ones may.
    fallaAlMarcar: ({ id }, [primero]) => (id % 2 === (primero?.id ?? 1) % 2 ? undefined : 'No van juntos'),
  })
  const [uno, dos, , , cinco] = lista.visibles
  const marcas = () => lista.marcadas.map(({ id }) => id)
  lista.marcar(dos!)
  // A refused record gets no mark, but the boxes show all the same, because `marcando` is set
  // before the check.
  expect([marcas(), lista.marcando]).toEqual([[], true])
  lista.marcar(cinco!)
  lista.marcar(uno!, true)
  expect([marcas(), lista.todosMarcados]).toEqual([[5, 1, 3], true])
  lista.marcarTodos(false)
  lista.marcarTodos(true)
  expect(marcas()).toEqual([1, 3, 5])
})

// The end is the first midnight that no longer belongs, and today counts: seven days up to 7
// January start on the 1st, thirty up to 1 January on 3 December. Weeks begin on Monday, and 1
// March 2026 is a Sunday, the last day of its week.
test.each<[ClavePeriodo, Date, string, string]>([
  ['hoy', new Date(2026, 2, 1, 23, 59), '2026-03-01', '2026-03-02'],
  ['ayer', new Date(2026, 2, 1), '2026-02-28', '2026-03-01'],
  ['semana', new Date(2026, 2, 1), '2026-02-23', '2026-03-02'],
  ['semana', new Date(2026, 2, 2), '2026-03-02', '2026-03-09'],
  ['mes', new Date(2026, 11, 31), '2026-12-01', '2027-01-01'],
  ['siete', new Date(2027, 0, 7), '2027-01-01', '2027-01-08'],
  ['treinta', new Date(2027, 0, 1), '2026-12-03', '2027-01-02'],
])('"%s" on %s', (periodo, hoy, desde, hasta) => {
  const rango = rangoPeriodo(periodo, hoy)!
  // A date text with a time but no zone is read as local time, like the dates in the table.
  expect([rango.desde, rango.hasta]).toEqual([new Date(`${desde}T00:00`), new Date(`${hasta}T00:00`)])
})

test('"today" is another day after midnight', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 1, 23, 59) })
  const alta = (dia: number, id: number) => ({ ...clientes[0]!, id, alta: new Date(2026, 2, dia, 9) })
  const lista = crear([alta(1, 1), alta(2, 2), { ...clientes[0]!, id: 3 }])
  lista.fijarPeriodo('hoy')
  const vistos: number[][] = []
  const soltar = autorun(() => void vistos.push(ids(lista)))
  // Two minutes take the clock from 23:59 to 00:01, and the reaction runs again though no record
  // changed. The third client has no date and appears on neither day.
  vi.advanceTimersByTime(120_000)
  soltar()
  // Before the expectation, so that a failure doesn't leave the fake clock to the tests that
  // follow.
  vi.useRealTimers()
  expect(vistos).toEqual([[1], [2]])
})

test('what may be done any day is there whatever the period', () => {
  const lista = new ListaFiltrada<Cliente>({
    fuente: () => [
      { ...clientes[0]!, id: 1, alta: new Date(2020, 0, 1) },
      { ...clientes[0]!, id: 2, alta: undefined },
    ],
    clave: c => c.id,
    texto: c => [c.nombre],
    fecha: c => c.alta,
    sinFechaSiempre: true,
  })
  lista.fijarPeriodo('hoy')
  expect(lista.visibles.map(c => c.id)).toEqual([2])
})

test('while most are still being read, it shows those that its filter lets through, and nothing that needs them all', () => {
  const fuente = observable.box<{ todos: Cliente[]; cargada: boolean }>({ todos: [], cargada: false })
  const lista = new ListaFiltrada({
    // The early records are those of "deben" alone, so they may stand in for the list only while
    // that filter is on and nothing is searched.
    fuente: () => ({ ...fuente.get(), primeros: { filtro: 'deben', todos: [clientes[0]!] } }),
    clave: (c: Cliente) => c.id,
    texto: c => [c.nombre],
    filtros: [
      { clave: 'deben', etiqueta: 'Deben', grupo: 'saldo', pasa: c => c.saldo > 0 },
      { clave: 'al_dia', etiqueta: 'Al día', grupo: 'saldo', pasa: c => c.saldo === 0 },
    ],
  })
  const ver = () => [lista.cargando, lista.sinConteos, lista.visibles.map(c => c.id)]
  expect(ver()).toEqual([true, true, []])
  lista.empezarCon('deben')
  expect(ver()).toEqual([false, true, [1]])
  lista.buscar('nadie')
  // A search needs all records, so the early ones are withdrawn and the list counts as loading
  // again.
  expect(ver()).toEqual([true, true, []])
  lista.buscar('')
  runInAction(() => fuente.set({ todos: [...clientes], cargada: true }))
  expect(ver()).toEqual([false, false, [1, 3]])
})

test('what is chosen is still named when no record has it any more', () => {
  const fuente = observable.array([...clientes], { deep: false })
  const lista = crear(fuente)
  const [ruta] = lista.elecciones
  const nombrada = () =>
    lista.valores.get('ruta')!.find(({ valor }) => valor === lista.valorElegido(ruta!))?.etiqueta
  lista.elegir(ruta!, 'Norte')
  runInAction(() => fuente.replace(clientes.map(cliente => ({ ...cliente, ruta: 'NORTE' }))))
  // Values are compared without regard to case, so "NORTE" matches all three, and the entry keeps
  // the spelling with which it was chosen.
  expect([nombrada(), lista.visibles.length]).toEqual(['Norte', 3])
  runInAction(() => fuente.replace(clientes.map(cliente => ({ ...cliente, ruta: 'Sur' }))))
  expect([nombrada(), lista.visibles.length]).toEqual(['Norte', 0])
})
