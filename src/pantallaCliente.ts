/** The page that faces the customer: it has no line to the program, and listens only. */
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'

const parte = (selector: string) => document.querySelector<HTMLElement>(selector)!

function crear(etiqueta: string, ...dentro: (string | HTMLElement)[]) {
  const elemento = document.createElement(etiqueta)
  elemento.append(...dentro)
  return elemento
}

const cifra = (nombre: string, valor?: string) => (valor ? [crear('p', nombre, crear('strong', valor))] : [])

function mostrar({ titulo, lineas = [], total, cambio }: ContenidoPantallaCliente) {
  parte('h1').textContent = titulo || 'Bienvenido'
  parte('ul').replaceChildren(
    ...lineas.map(({ texto, importe = '' }) => crear('li', crear('span', texto), crear('span', importe))),
  )
  parte('footer').replaceChildren(...(cambio ? cifra('Cambio', cambio) : cifra('Total', total)))
}

// Whatever address somebody types in this window, it stays the customer's.
sessionStorage.setItem('pantallaCliente', '')
addEventListener('contextmenu', evento => evento.preventDefault())

new EventSource('/pantalla-cliente').onmessage = ({ data }) => {
  mostrar(JSON.parse(data))
}
