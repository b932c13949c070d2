/** Many short texts as a single one: a piece is found in it far faster than in each of them. */
export class TextosJuntos {
  /** A line break stands before each. */
  private readonly todo: string
  private readonly desde: Int32Array

  constructor(
    private readonly textos: readonly string[],
    private readonly duenos: Int32Array,
  ) {
    this.desde = new Int32Array(textos.length)
    let largo = 0
    for (let i = 0; i < textos.length; i++) {
      this.desde[i] = largo
      largo += textos[i]!.length + 1
    }
    this.todo = `\n${textos.join('\n')}`
  }

  /** Whose texts have it in them or, with a line break before it, begin with it; the shortest text first. */
  con(pieza: string, sirve: (texto: string) => boolean = () => true): number[] {
    const { todo, textos, desde, duenos } = this
    const hallados: number[] = []
    for (let lugar = todo.indexOf(pieza), i = 0; lugar >= 0; lugar = todo.indexOf(pieza, desde[i]!)) {
      while (i + 1 < textos.length && desde[i + 1]! <= lugar) i++
      if (sirve(textos[i]!)) hallados.push(i)
      if (++i === textos.length) break
    }
    // Nobody reads thousands of them.
    if (hallados.length < 1000)
      hallados.sort((a, b) => {
        const [uno, otro] = [textos[a]!, textos[b]!]
        return uno.length - otro.length || (uno < otro ? -1 : 1)
      })
    const suyos = hallados.map(i => duenos[i]!)
    // A product has several codes.
    return suyos.length < 1000 ? [...new Set(suyos)] : suyos.filter((dueno, i) => dueno !== suyos[i - 1])
  }
}
