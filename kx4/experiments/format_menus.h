// Menus of one option of a preconditioner. They do nothing below level 1 and note no answer. Any integer is
// accepted; a wrong answer and the end of input end the run.
#pragma once

namespace torvenix {

void iprbfmt(int level, int& choice);  ///< final format of a block preconditioner
void iprffmt(int level, int& choice);  ///< of a split one
void ipraccf(int level, int& choice);  ///< its format in the iteration
void iprpatm(int level, int& choice);  ///< the pattern or matrix to start from
void iainvst(int level, int& choice);  ///< stabilization of an approximate inverse
/// A code of the pattern generator, and for the sparsified pattern (20) its drop tolerance.
void iprpatp(int level, int& pattern, double& drop_tolerance);

}  // namespace torvenix
