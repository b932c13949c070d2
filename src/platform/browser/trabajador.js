// Keeps the whole program on the device: it opens without a network, and always all of one edition.
const { version, compilacion, huella, archivos } = self.EDICION
const CACHE = `tiendora-${huella}`
const A_LA_VEZ = 6
const raiz = new URL('./', self.location.href).href
const conocidos = new Set(archivos)
/** Its name changes with its content. */
const esFijo = archivo => archivo.startsWith('assets/')

self.addEventListener('install', suceso => suceso.waitUntil(guardarTodo()))
self.addEventListener('activate', suceso => suceso.waitUntil(tomarMando()))
self.addEventListener('message', ({ data, ports }) => {
  if (data === 'edicion') ports[0].postMessage({ version, compilacion })
  // The program asks for it between two sales, and loads itself anew.
  if (data === 'activar') void self.skipWaiting()
})

// A tapped notice leads to its page, also where the program is closed.
self.addEventListener('notificationclick', suceso => {
  suceso.notification.close()
  suceso.waitUntil(llevarA(suceso.notification.data?.ruta ?? '/'))
})

async function llevarA(ruta) {
  const [pagina] = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  if (!pagina) return self.clients.openWindow(`${raiz}#${ruta}`)
  pagina.postMessage({ tocada: ruta })
  return pagina.focus()
}

// Now and then the browser wakes an installed program that is closed: time to remind of what is due.
self.addEventListener('periodicsync', suceso => suceso.waitUntil(recordar()))

async function recordar() {
  const paginas = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  // Whoever has it open is reminded by it.
  if (paginas.some(pagina => pagina.visibilityState === 'visible')) return
  const cache = await caches.open('recordatorios')
  const direccion = `${raiz}recordatorios`
  const { pendientes, mostrados } = (await (await cache.match(direccion))?.json()) ?? { pendientes: [] }
  const ahora = Date.now()
  const tocan = pendientes.filter(aviso => aviso.desde <= ahora && ahora < aviso.hasta)
  if (!tocan.length) return
  const plan = {
    pendientes: pendientes.filter(aviso => !tocan.includes(aviso)),
    mostrados: [...mostrados, ...tocan.map(aviso => aviso.clave)],
  }
  await cache.put(direccion, new Response(JSON.stringify(plan)))
  for (const { clave, titulo, cuerpo, ruta } of tocan)
    await self.registration.showNotification(titulo, { body: cuerpo, tag: clave, data: { ruta } })
}

async function guardarTodo() {
  const cache = await caches.open(CACHE)
  const faltan = [...archivos]
  const traer = async () => {
    for (let archivo = faltan.pop(); archivo; archivo = faltan.pop()) {
      const direccion = raiz + archivo
      const deAntes = esFijo(archivo) && (await caches.match(direccion))
      await cache.put(direccion, deAntes || (await pedir(direccion)))
      if (faltan.length % 10 === 0) void avisar(1 - faltan.length / archivos.length)
    }
  }
  await Promise.all(Array.from({ length: A_LA_VEZ }, traer))
}

async function pedir(direccion) {
  const respuesta = await fetch(direccion, { cache: 'no-cache' })
  if (!respuesta.ok) throw new Error(`${direccion}: HTTP ${respuesta.status}`)
  return respuesta
}

async function avisar(avance) {
  const paginas = await self.clients.matchAll({ includeUncontrolled: true })
  for (const pagina of paginas) pagina.postMessage({ avance })
}

async function tomarMando() {
  const guardadas = (await caches.keys()).filter(nombre => nombre.startsWith('tiendora-'))
  // A page of the edition before may still ask for its parts until it is loaded anew.
  for (const vieja of guardadas.filter(nombre => nombre !== CACHE).slice(0, -1)) await caches.delete(vieja)
  await self.clients.claim()
}

self.addEventListener('fetch', suceso => {
  const { request } = suceso
  const direccion = request.url.split(/[?#]/)[0]
  if (request.method !== 'GET' || !direccion.startsWith(raiz)) return
  const archivo = direccion.slice(raiz.length) || 'index.html'
  if (!conocidos.has(archivo) && !esFijo(archivo)) return
  suceso.respondWith(contestar(archivo, request))
  // Where the cloud lives may change without a new edition: the next start knows.
  if (archivo === 'nube.json') suceso.waitUntil(renovar(archivo).catch(() => {}))
})

async function contestar(archivo, request) {
  const cache = await caches.open(CACHE)
  const direccion = raiz + archivo
  return (await cache.match(direccion)) ?? (await caches.match(direccion)) ?? fetch(request)
}

async function renovar(archivo) {
  const respuesta = await pedir(raiz + archivo)
  await (await caches.open(CACHE)).put(raiz + archivo, respuesta)
}
