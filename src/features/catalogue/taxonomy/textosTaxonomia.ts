/*
 * Keeps the Spanish words, icons and colours by which each level of the catalogue tree is shown,
 * in constant tables keyed by level. The functions at the end build phrases from the main table,
 * so that gender and contraction are settled in one place: "de el grupo" becomes "del grupo",
 * while "de la etiqueta" stays.
 */
import type { NivelArbol } from './NodoTaxonomia'

interface TextosNivel {
  /**
   * Capitalised, as it also stands alone; the tree lowers it behind a count of one, "1 grupo",
   * while `plural` is used as written and so has to be in lower case.
   */
  etiqueta: string
  plural: string
  /**
   * Name of the glyph handed to Icono. In the tree, rows of global groups show 'public' instead.
   */
  icono: string
  /** The colour that marks the level everywhere, by day and by night. */
  color: readonly [dia: string, noche: string]
  /** "Escribe el nombre …", "No se pudo guardar …" */
  conArticulo: string
  /**
   * Absent means masculine: participio ends in "o" without it and in "a" with it, so 'Ocult' gives
   * "Ocultado" only if the stem says so; the stem has to come without its last vowel, as in
   * 'cread'.
   */
  femenino?: true
  repetido?: string
}

/**
 * The Record type demands an entry for each level, so a new level doesn't compile until it has its
 * words here; ARRASTRE is partial and would let it pass. `conArticulo` has to begin with its
 * article in lower case, because delNivel looks for exactly "de el " to contract it.
 */
export const TEXTOS: Record<NivelArbol, TextosNivel> = {
  departamento: {
    etiqueta: 'Departamento',
    plural: 'departamentos',
    icono: 'apartment_outlined',
    color: ['#0d47a1', '#90caf9'],
    conArticulo: 'el departamento',
    repetido: 'Ya existe un departamento con ese nombre',
  },
  categoria: {
    etiqueta: 'Categoría',
    plural: 'categorías',
    icono: 'category_outlined',
    color: ['#1b5e20', '#a5d6a7'],
    conArticulo: 'la categoría',
    femenino: true,
    repetido: 'Ya existe una categoría con ese nombre',
  },
  subcategoria: {
    etiqueta: 'Subcategoría',
    plural: 'subcategorías',
    icono: 'account_tree_outlined',
    color: ['#b93f00', '#ffcc80'],
    conArticulo: 'la subcategoría',
    femenino: true,
    repetido: 'Ya existe una subcategoría con ese nombre',
  },
  grupo: {
    etiqueta: 'Grupo',
    plural: 'grupos',
    icono: 'inventory_2_outlined',
    color: ['#b71c1c', '#ef9a9a'],
    conArticulo: 'el grupo',
    repetido: 'Ya existe un grupo con ese nombre',
  },
  subgrupo: {
    etiqueta: 'Subgrupo',
    plural: 'subgrupos',
    icono: 'folder_open_outlined',
    color: ['#4a148c', '#ce93d8'],
    conArticulo: 'el subgrupo',
    repetido: 'Ya existe un subgrupo con ese nombre',
  },
  etiqueta: {
    etiqueta: 'Etiqueta',
    plural: 'etiquetas',
    icono: 'bookmark_border',
    color: ['#212121', '#e0e0e0'],
    conArticulo: 'la etiqueta',
    femenino: true,
    repetido: 'Ya existe una etiqueta con ese nombre en el grupo',
  },
}

/** "Ej. …" for a new one. */
export const EJEMPLOS: Record<NivelArbol, string> = {
  departamento: 'Ej. SEGURIDAD, FERRETERÍA',
  categoria: 'Ej. Cámaras, Grabadores',
  subcategoria: 'Ej. Accesorios, Herramientas',
  grupo: 'Ej. Color, Material, Marca',
  subgrupo: 'Ej. MARCA, TIPO, MEMORIA',
  etiqueta: 'Ej. Hikvision',
}

/** Where one belongs, for whoever chooses what to make. */
export const DENTRO_DE: Record<NivelArbol, string> = {
  departamento: EJEMPLOS.departamento,
  categoria: 'Dentro de un departamento',
  subcategoria: 'Opcional, dentro de una categoría',
  grupo: 'Dentro de categoría, subcategoría o departamento',
  subgrupo: 'Opcional, dentro de un grupo',
  etiqueta: 'Valor dentro de un grupo o subgrupo',
}

/** Where the mouse can take one; a department stays where it is. */
export const ARRASTRE: Partial<Record<NivelArbol, string>> = {
  categoria: 'Arrastra a otro departamento',
  subcategoria: 'Arrastra a otra categoría',
  grupo: 'Arrastra a una categoría o departamento, o a otro grupo → subgrupo',
  subgrupo: 'Arrastra a otro grupo, o al suyo → convertir en grupo',
  etiqueta: 'Arrastra a otro grupo',
}

/** "del grupo", "de la etiqueta" */
export const delNivel = (nivel: NivelArbol) => `de ${TEXTOS[nivel].conArticulo}`.replace(/^de el /, 'del ')

/** "creada", "movido": as the word for the level asks. */
export const participio = (nivel: NivelArbol, raiz: string) => `${raiz}${TEXTOS[nivel].femenino ? 'a' : 'o'}`
