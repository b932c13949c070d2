import path from 'node:path'
import type { Browser } from '@playwright/test'
import { build } from 'vite'
import type { Tienda } from '../e2e/Tienda'

/** Runs `bench/pagina/<name>.ts` in a browser page of the host, without the program itself. */
export async function enPagina(navegador: Browser, tienda: Tienda, nombre: string) {
  const contexto = await navegador.newContext()
  const pagina = await contexto.newPage()
  const { origin, hash } = new URL(tienda.direccion)
  await pagina.goto(`${origin}/icono.svg`)
  const codigo = await empaquetar(nombre)
  return {
    medir: async <T>(): Promise<T> => {
      const resultado = await pagina.evaluate(
        `(() => { ${codigo}; return medida.default(${JSON.stringify(hash.slice(1))}) })()`,
      )
      await contexto.close()
      return resultado as T
    },
  }
}

async function empaquetar(nombre: string): Promise<string> {
  const resultado = await build({
    logLevel: 'error',
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: path.join('bench/pagina', `${nombre}.ts`), formats: ['iife'], name: 'medida' },
      rolldownOptions: { output: { exports: 'named' } },
    },
  })
  const [salida] = [resultado].flat() as { output: { code: string }[] }[]
  return salida!.output[0]!.code
}
