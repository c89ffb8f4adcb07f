#include "kx4/ainv/reports.h"

#include "kx4/platform/channels.h"

namespace torvenix {

void pinainr(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, int& diagonal_storage,
             double tolerance, int diagonal_source, int& dropping) {
    diagonal_storage = 1;
    dropping = 0;
    if (level < 1) return;
    write_line(unit);
    write_line(unit, " ** Right-looking AINV input parameters **");
    write_line(unit, " Drop tolerance for the factor Z:", drop_z);
    write_line(unit, " Drop tolerance for the factor W:", drop_w);
    write_line(unit, " Tolerance for diagonal modifications:", tolerance);
    write_line(unit, " Diagonal storage type:", diagonal_storage);
    write_line(unit, " Diagonal used for preconditioning:", diagonal_source);
    write_line(unit, " Initial size of data structures for Z:", size_z);
    write_line(unit, " Initial size of data structures for W:", size_w);
    write_line(unit, " Absolute dropping");
}

void poutainr(int level, int unit, int format, int pcclass, int pool_z, int pool_w, const ainvfill& z,
              const ainvfill& w, int info) {
    if (level < 1) return;
    write_line(unit);
    write_line(unit, " ** Right-looking AINV output parameters **");
    write_line(unit, " Preconditioner format on output:", format);
    write_line(unit, " Preconditioner class on output:", pcclass);
    write_line(unit, " Number of diagonal modifications in Z:", z.modifications);
    write_line(unit, " Number of diagonal modifications in W:", w.modifications);
    write_line(unit, " Final size of preconditioner data structures for Z:", pool_z);
    write_line(unit, " Final size of preconditioner data structures for W:", pool_w);
    write_line(unit, " Maximum size of fill-in in Z:    ", z.most);
    write_line(unit, "         reached in step          ", z.step);
    write_line(unit, " Maximum size of fill-in in W:    ", w.most);
    write_line(unit, "         reached in step          ", w.step);
    write_line(unit, " No. of col garbage collections in Z:  ", z.column_compactions);
    write_line(unit, " No. of row garbage collections in Z:  ", z.row_compactions);
    write_line(unit, " No. of col garbage collections in W:  ", w.column_compactions);
    write_line(unit, " No. of row garbage collections in W:  ", w.row_compactions);
    write_line(unit, " Size of Z factor of the preconditioner:", z.size);
    write_line(unit, " Size of W factor of the preconditioner:", w.size);
    write_line(unit, " Total size of the preconditioner:", std::int64_t{z.size} + w.size);
    write_line(unit, " Info status of the preconditioner computation:", info);
}

void pinainl(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, double& tolerance,
             int& dropping, double default_tolerance) {
    tolerance = default_tolerance;
    dropping = 0;
    if (level < 1) return;
    write_line(unit);
    write_line(unit, " ** Left-looking nonsymmetric AINV input parameters **");
    write_line(unit, " Drop tolerance for the factor Z:", drop_z);
    write_line(unit, " Drop tolerance for the factor W:", drop_w);
    write_line(unit, " Tolerance for diagonal modifications:", tolerance);
    write_line(unit, " Initial size of data structures for Z:", size_z);
    write_line(unit, " Initial size of data structures for W:", size_w);
    write_line(unit, " Absolute dropping");
}

void poutainl(int level, int unit, int& format, int& pcclass, int size_z, int size_w, int modifications_z,
              int modifications_w, int entries_z, int entries_w, int info, precsum& summary) {
    format = summary.soutfmt = apply_wz;
    pcclass = summary.sclass = 2;
    summary.sdmod = modifications_z;
    summary.sdmodw = modifications_w;
    summary.sszz = entries_z;
    summary.sszw = entries_w;
    summary.ssztot = entries_z + entries_w;
    if (level < 1) return;
    write_line(unit);
    write_line(unit, " ** Left-looking nonsymmetric AINV output parameters **");
    write_line(unit, " Preconditioner format on output:", format);
    write_line(unit, " Preconditioner class on output:", pcclass);
    write_line(unit, " Number of diagonal modifications for Z:", modifications_z);
    write_line(unit, " Number of diagonal modifications for W:", modifications_w);
    write_line(unit, " Final size of preconditioner data structures for Z:", size_z);
    write_line(unit, " Final size of preconditioner data structures for W:", size_w);
    write_line(unit, " Size of the factor Z:", entries_z);
    write_line(unit, " Size of the factor W:", entries_w);
    write_line(unit, " Size of the preconditioner:", summary.ssztot);
    write_line(unit, " Info status of the preconditioner computation", unit == 0 ? "" : ":", info);
}

void pfmttr(int unit, int input_format, int output_format, int type, int jagged_diagonals) {
    write_line(unit);
    write_line(unit, " **  Preconditioner format transformation **");
    write_line(unit, " Preconditioner input format:      ", input_format);
    write_line(unit, " Preconditioner output format:     ", output_format);
    write_line(unit, " Preconditioner type:              ", type);
    if (output_format == 355) write_line(unit, " Number of jagged diagonals        ", jagged_diagonals);
}

}  // namespace torvenix
