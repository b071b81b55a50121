/** Returns the visitors of an ESLint rule that call `check` for every import and re-export of a file. */
export const visitImports = (check) => ({
  ImportDeclaration: check,
  ImportExpression: check,
  TSImportType: check,
  ExportAllDeclaration: check,
  ExportNamedDeclaration: check,
})
