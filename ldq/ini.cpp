#include "ldq/ini.h"

#include <charconv>
#include <fstream>

namespace ldq {

namespace {

std::string Trimmed(const std::string& text) {
    constexpr const char* blanks = " \t\r";
    const size_t begin = text.find_first_not_of(blanks);
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

std::string Place(const std::string& section, const std::string& key) {
    std::string place = section + "\n" + key;
    for (char& c : place)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return place;
}

}  // namespace

TIniFile::TIniFile(const std::string& name) {
    std::ifstream file(name);
    open_ = file.is_open();
    std::string line, section;
    while (std::getline(file, line)) {
        line = Trimmed(line);
        if (line.empty() || line[0] == ';' || line[0] == '#') continue;
        if (line[0] == '[') {
            section = Trimmed(line.substr(1, line.find(']') - 1));
            continue;
        }
        const size_t equals = line.find('=');
        if (equals == std::string::npos) continue;
        std::string value = Trimmed(line.substr(equals + 1));
        if (value.size() >= 2 && value.front() == value.back() && (value[0] == '"' || value[0] == '\''))
            value = value.substr(1, value.size() - 2);
        values_.emplace(Place(section, Trimmed(line.substr(0, equals))), value);
    }
}

std::string TIniFile::ReadString(const std::string& section, const std::string& key,
                                 const std::string& otherwise) const {
    const auto found = values_.find(Place(section, key));
    return found == values_.end() ? otherwise : found->second;
}

double TIniFile::ReadFloat(const std::string& section, const std::string& key, double otherwise) const {
    const std::string text = ReadString(section, key, "");
    double value;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

}  // namespace ldq
