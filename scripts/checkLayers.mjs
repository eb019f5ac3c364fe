// The storeys of the house: a file under src/ imports only from its own storey and from those before it in the list.
// Features come after them, and the start last. A feature uses another only through its index.ts, and only one file may
// set HTML. Types may come from anywhere.

import { readFileSync, readdirSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import ts from 'typescript'
import { root } from './install.mjs'

const storeys = ['screen', 'bridge', 'core', 'ui', 'services', 'shell']
const features = storeys.length
const start = features + 1
const top = start + 1

const htmlSetters = new Set(['innerHTML', 'outerHTML', 'insertAdjacentHTML', 'unsafeHTML', 'setHTMLUnsafe'])
const htmlOwner = 'ui/ownerHtml.ts'

const source = join(root, 'src')
const problems = []

for (const found of readdirSync(source, { recursive: true })) {
  const file = found.split(sep).join('/')
  if (!file.endsWith('.ts') || file.endsWith('.test.ts')) continue
  const tree = ts.createSourceFile(file, readFileSync(join(source, found), 'utf8'), ts.ScriptTarget.Latest)
  const report = (node, text) => {
    const { line } = tree.getLineAndCharacterOfPosition(node.getStart(tree))
    problems.push(`src/${file}:${line + 1} ${text}`)
  }

  const visit = (node) => {
    const imported = importOf(node)
    if (imported?.startsWith('.') && !imported.endsWith('.json')) {
      const target = relative(source, join(source, dirname(file), imported))
        .split(sep)
        .join('/')
      const text = refusal(file, target)
      if (text) report(node, text)
    }
    const named = ts.isIdentifier(node) || ts.isStringLiteral(node) ? node.text : ''
    if (htmlSetters.has(named) && file !== htmlOwner) {
      report(node, `uses ${named}; HTML is set only by src/${htmlOwner}`)
    }
    ts.forEachChild(node, visit)
  }
  visit(tree)
}

/** What a node imports for use at run time. */
function importOf(node) {
  let name
  if (ts.isImportDeclaration(node) && !node.importClause?.isTypeOnly) name = node.moduleSpecifier
  if (ts.isExportDeclaration(node) && !node.isTypeOnly) name = node.moduleSpecifier
  if (ts.isCallExpression(node) && node.expression.kind === ts.SyntaxKind.ImportKeyword)
    name = node.arguments[0]
  return name && ts.isStringLiteral(name) ? name.text : undefined
}

function storeyOf(file) {
  if (!file.includes('/')) return top
  const folder = file.split('/')[0]
  if (folder === 'start') return start
  const storey = storeys.indexOf(folder)
  return storey < 0 ? features : storey
}

function refusal(file, target) {
  if (storeyOf(target) > storeyOf(file)) return `imports ${target}, which is in a later storey`
  const otherFeature = storeyOf(file) === features && storeyOf(target) === features
  const [folder, name] = target.split('/')
  if (otherFeature && folder !== file.split('/')[0] && name !== 'index.ts') {
    return `imports ${target}; use ${folder}/index.ts`
  }
  return undefined
}

for (const problem of problems) console.error(problem)
process.exit(problems.length ? 1 : 0)
