/*
 * Installs the browser's platform before the first render, so that components find it in place.
 */
import { createRoot } from 'react-dom/client'
import { instalarPlataforma } from '#platform/Plataforma'
import { PaginaEspejo } from './PaginaEspejo'
import { plataformaDelNavegador } from './plataformaDelNavegador'

instalarPlataforma(plataformaDelNavegador())
createRoot(document.getElementById('raiz')!).render(<PaginaEspejo />)
