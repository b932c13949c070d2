/** What this browser keeps beside the databases. */
const ALMACENES = ['secretos', 'llaves', 'archivos', 'fichas'] as const
type Almacen = (typeof ALMACENES)[number]
type Hacer<T> = (almacenes: Record<Almacen, IDBObjectStore>) => IDBRequest<T> | undefined

let abierta: Promise<IDBDatabase> | undefined

function abrir(): Promise<IDBDatabase> {
  const peticion = indexedDB.open('tiendora', 1)
  peticion.onupgradeneeded = () => {
    for (const almacen of ALMACENES) peticion.result.createObjectStore(almacen)
  }
  return esperar(peticion)
}

export function esperar<T>(peticion: IDBRequest<T>): Promise<T> {
  return new Promise((cumplir, rechazar) => {
    peticion.onsuccess = () => cumplir(peticion.result)
    peticion.onerror = () => rechazar(peticion.error)
  })
}

/** One transaction, which is on disk when the promise ends. The answer is that of the request which `hacer` returns. */
export async function conAlmacenes<T>(modo: IDBTransactionMode, hacer: Hacer<T>): Promise<T | undefined> {
  abierta ??= abrir()
  let transaccion: IDBTransaction
  try {
    transaccion = (await abierta).transaction(ALMACENES, modo, { durability: 'strict' })
  } catch {
    // After a long sleep a phone may have closed it.
    abierta = abrir()
    transaccion = (await abierta).transaction(ALMACENES, modo, { durability: 'strict' })
  }
  const almacenes = Object.fromEntries(ALMACENES.map(nombre => [nombre, transaccion.objectStore(nombre)]))
  const peticion = hacer(almacenes as Record<Almacen, IDBObjectStore>)
  return new Promise((cumplir, rechazar) => {
    transaccion.oncomplete = () => cumplir(peticion?.result)
    transaccion.onabort = () => rechazar(transaccion.error ?? new Error('No se pudo guardar en este equipo.'))
  })
}
