/*
 * Reads an ini file once, in the constructor, into a map from section and key to value; the Read
 * methods then only look things up there. A file that cannot be opened leaves the map empty, so
 * every look-up gives its fallback.
 */
#include "ldq/ini.h"

#include <algorithm>
#include <charconv>
#include <fstream>

namespace ldq {

namespace {

std::string Trimmed(const std::string& text) {
    // The carriage return is among them for lines that end in CR LF.
    constexpr const char* blanks = " \t\r";
    const size_t begin = text.find_first_not_of(blanks);
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

/// What stands behind the equals sign, without a remark or the quotation marks.
std::string Value(const std::string& text) {
    const std::string value = Trimmed(text);
    if (value.starts_with(';')) return "";
    if (!value.empty() && (value[0] == '"' || value[0] == '\''))
        if (const size_t end = value.find(value[0], 1); end != std::string::npos) return value.substr(1, end - 1);
    // A remark needs a blank before it: "a;b ; c" gives "a;b". When neither is found, npos keeps
    // the whole text.
    return Trimmed(value.substr(0, std::min(value.find(" ;"), value.find("\t;"))));
}

std::string Place(const std::string& section, const std::string& key) {
    // Lines hold no newline, so section and key cannot run into each other.
    std::string place = section + "\n" + key;
    for (char& c : place)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return place;
}

}  // namespace

std::string_view WithoutPlus(std::string_view number) {
    // "+-5" keeps its plus, so that from_chars refuses it instead of reading -5.
    if (number.size() > 1 && number[0] == '+' && number[1] != '-') number.remove_prefix(1);
    return number;
}

TIniFile::TIniFile(const std::string& name) {
    std::ifstream file(name);
    open_ = file.is_open();
    std::string line, section;
    while (std::getline(file, line)) {
        if (line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);  // the byte order mark of UTF-8
        line = Trimmed(line);
        if (line.empty() || line[0] == ';' || line[0] == '#') continue;
        if (line[0] == '[') {
            // Without a closing bracket the rest of the line is the name.
            section = Trimmed(line.substr(1, line.find(']') - 1));
            continue;
        }
        const size_t equals = line.find('=');
        if (equals == std::string::npos) continue;
        // Emplace leaves an existing entry alone, which makes the first of equal keys hold.
        values_.emplace(Place(section, Trimmed(line.substr(0, equals))), Value(line.substr(equals + 1)));
    }
}

std::string TIniFile::ReadString(const std::string& section, const std::string& key,
                                 const std::string& otherwise) const {
    const auto found = values_.find(Place(section, key));
    return found == values_.end() ? otherwise : found->second;
}

double TIniFile::ReadFloat(const std::string& section, const std::string& key, double otherwise) const {
    const std::string text(WithoutPlus(ReadString(section, key, "")));
    double value;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be used up: "5 mm" gives the fallback, as does a number out of range.
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

}  // namespace ldq
