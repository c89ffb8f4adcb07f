/*
 * Turns an ini file into a run: the settings are read first, then the mesh is built from them, and
 * the searches asked for are carried out on it. The order is binding, because the mesh takes its
 * file name from the problem while that is still being constructed, and the tolerance has to be in
 * place before geometry is computed. Results gather in the mesh, from where they are written out
 * later.
 */
#include "ldq/problem.h"

#include <strings.h>
#include <filesystem>

#include "ldq/ini.h"

namespace ldq {

bool IsTrue(const std::string& text) {
    return strcasecmp(text.c_str(), "true") == 0 || strcasecmp(text.c_str(), "yes") == 0 || text == "1";
}

bool IsRatio1(const std::string& text) { return strcasecmp(text.c_str(), "ratio1") == 0; }

TProblem::TProblem(const std::string& ini_name) {
    Print("Opening input file... ");
    const TIniFile ini(ini_name);
    if (!ini.IsOpen()) ThrowError("Couldn't open input ini file.", 27, "TProblem::TProblem");
    Print("OK.\n");
    ReadIni(ini);
    // With an error code, a missing output file yields false instead of an exception. Opening the
    // output for writing would empty the mesh file if both were the same.
    std::error_code one_is_missing;
    if (std::filesystem::equivalent(mesh_name, output_name, one_is_missing))
        ThrowError("The output file is the mesh file.", 33, "TProblem::TProblem");
    mesh = std::make_unique<TMesh>(*this);
}

void TProblem::ReadIni(const TIniFile& ini) {
    Print("Reading input file... ");
    pause_after_run = IsTrue(ini.ReadString("Run", "pause_after_run", "true"));
    mesh_name = ini.ReadString("Files", "mesh", "");
    output_name = ini.ReadString("Files", "output", "");
    bb = IsTrue(ini.ReadString("Computation", "bb", "false"));
    vb = IsTrue(ini.ReadString("Computation", "vb", "false"));
    vv = IsTrue(ini.ReadString("Computation", "vv", "false"));
    ct_11 = IsRatio1(ini.ReadString("Computation", "ct_11", "none"));
    ct_12 = IsRatio1(ini.ReadString("Computation", "ct_12", "none"));
    ct_13 = IsRatio1(ini.ReadString("Computation", "ct_13", "none"));
    ct_22 = IsRatio1(ini.ReadString("Computation", "ct_22", "none"));
    ct_23 = IsRatio1(ini.ReadString("Computation", "ct_23", "none"));
    const double tolerance = ini.ReadFloat("Constants", "epsilon", 1e-8);
    // Zero, negative, infinite and NaN tolerances all fall back to 1e-8.
    epsilon = std::isfinite(tolerance) && tolerance > 0 ? tolerance : 1e-8;
    Print("OK\n");
}

void TProblem::SearchNeighbours() {
    Print("Searching for neighbours...\n");
    // Each search appends to the same list, so this order is also the order of the records in the
    // output.
    if (bb) mesh->CreateBBNeighbours();
    if (vb) mesh->CreateVBNeighbours();
    if (vv) mesh->CreateVVNeighbours(*this);
    Print("OK.\n");
}

}  // namespace ldq
