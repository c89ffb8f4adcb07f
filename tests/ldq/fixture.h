// Small meshes as text, and the relations that ldq finds in them.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "ldq/problem.h"

namespace ldq {

inline std::string WriteFile(const std::string& name, const std::string& text) {
    std::ofstream(name, std::ios::binary) << text;
    return name;
}

inline std::string ReadFile(const std::string& name) {
    std::ostringstream text;
    text << std::ifstream(name, std::ios::binary).rdbuf();
    return text.str();
}

/// The text of a mesh file: nodes "id x y z", elements "id type 2 0 0 nodes".
inline std::string MeshText(const std::vector<std::string>& nodes, const std::vector<std::string>& elements) {
    std::string text = "$Nodes\n" + std::to_string(nodes.size()) + "\n";
    for (const auto& line : nodes) text += line + "\n";
    text += "$EndNodes\n$Elements\n" + std::to_string(elements.size()) + "\n";
    for (const auto& line : elements) text += line + "\n";
    return text + "$EndElements\n";
}

/// A problem with every search switched on.
inline TProblem Everything(const std::string& mesh_text) {
    TProblem problem;
    problem.mesh_name = WriteFile("mesh.msh", mesh_text);
    problem.output_name = "mesh.neighbours";
    problem.bb = problem.vb = problem.vv = true;
    problem.ct_11 = problem.ct_12 = problem.ct_13 = problem.ct_22 = problem.ct_23 = true;
    problem.mesh = std::make_unique<TMesh>(problem);
    return problem;
}

/// The record lines of the neighbour file.
inline std::vector<std::string> Records(TProblem& problem) {
    problem.SearchNeighbours();
    Output(problem);
    std::istringstream file(ReadFile(problem.output_name));
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return {lines.begin() + 5, lines.end() - 1};
}
inline std::vector<std::string> Records(const std::string& mesh_text) {
    TProblem problem = Everything(mesh_text);
    return Records(problem);
}

}  // namespace ldq
