// One run: what the ini file asks for, the mesh, the searches.
#pragma once

#include <memory>
#include <string>

#include "ldq/mesh.h"

namespace ldq {

struct TProblem {
    std::string mesh_name;
    std::string output_name;
    bool pause_after_run = true;
    bool bb = false;     ///< elements that share a side
    bool vb = false;     ///< elements on a side of another
    bool vv = false;     ///< elements that intersect; which types of pairs:
    bool ct_11 = false;  ///< two lines
    bool ct_22 = false;  ///< two triangles
    bool ct_12 = false;  ///< line and triangle
    bool ct_13 = false;  ///< line and tetrahedron
    bool ct_23 = false;  ///< triangle and tetrahedron
    std::unique_ptr<TMesh> mesh;

    TProblem() = default;
    /// Reads the ini file and the mesh that it names.
    explicit TProblem(const std::string& ini_name);
    void SearchNeighbours();

private:
    void ReadIni(const class TIniFile& ini);
};

/// "true", "yes" or "1", in any case.
bool IsTrue(const std::string& text);
/// The one method for coefficients: "ratio1", in any case.
bool IsRatio1(const std::string& text);

/// Writes the neighbour file.
void Output(const TProblem& problem);

}  // namespace ldq
