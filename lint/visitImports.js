/** A rule's visitors for all ways in which a file takes from another one. */
export const visitImports = (check) => ({
  ImportDeclaration: check,
  ImportExpression: check,
  TSImportType: check,
  ExportAllDeclaration: check,
  ExportNamedDeclaration: check,
})
