# Cuts the pieces of code out of headers, as entries of the table in header_pieces.cpp: the lines of
# a comment that are indented by three blanks, when the last one ends a statement.
function finish() {
  if (last ~ /;( *\/\/.*)?$/ && piece !~ /^import/) {
    printf "{\"%s:%d\", [](YcGantt& chart) {{\n#line %d \"%s\"\n%s}}},\n", name, first, first, name, piece
  }
  piece = last = ""
}
FNR == 1 { finish(); name = FILENAME; sub(/.*include\//, "", name) }
/^ *\/\/   / {
  if (piece == "") first = FNR
  sub(/^ *\/\/   /, "")
  piece = piece $0 "\n"
  last = $0
  next
}
/^ *\/\/$/ && piece != "" { piece = piece "\n"; next }
{ finish() }
END { finish() }
