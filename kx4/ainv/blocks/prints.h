// The prints before and after the block approximate inverses. From level 1 on they write to `iunit`; what they set,
// they set in silence too. An input print sets `diagtol` to the default and its options to 0. An output print sets
// the format and class 4; its density is `entries` over `matrix_entries`.
#pragma once

namespace torvenix {

/// For AINVBS1 and AINVBS2. The format is 363 with selector 4, otherwise 362.
void pinainbs(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              int& second_option, double default_diagtol, int bs, int dformat);
void poutainbs(int iprint, int iunit, int& format, int& pcclass, int selector, int nzint, int nzreal, int indices,
               int entries, int matrix_entries, int ndmod, int info);

/// For AINVVCE, AINVVCL and AINVVCM; the last two arguments of the input print are not read. The format is 373
/// with selector 4, otherwise 374.
void pinainvc(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              int& second_option, double default_diagtol, int = 0, int = 0);
void poutainvc(int iprint, int iunit, int& format, int& pcclass, int selector, int nzint, int nzreal, int indices,
               int entries, int matrix_entries, int ndmod, int info);

/// For AINVSV3S. The format is 374.
void pinsainb(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              double default_diagtol);
void poutsainb(int iprint, int iunit, int& format, int& pcclass, int nzint, int nzreal, int indices, int entries,
               int matrix_entries, int ndmod, int info);

}  // namespace torvenix
