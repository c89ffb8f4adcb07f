// Ini files: [sections] of keys and values.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace ldq {

/// Names of sections and keys are matched without regard to case; blanks around names and values do not count, nor
/// do quotation marks around a value. The first of several equal keys holds. Lines that begin with ; or # are
/// remarks.
class TIniFile {
public:
    explicit TIniFile(const std::string& name);
    bool IsOpen() const { return open_; }

    std::string ReadString(const std::string& section, const std::string& key, const std::string& otherwise) const;
    /// `otherwise` also for a value that is empty or not a number.
    double ReadFloat(const std::string& section, const std::string& key, double otherwise) const;

private:
    bool open_;
    std::map<std::string, std::string> values_;  // "section\nkey" in lower case
};

/// A number as std::from_chars takes it: without a leading plus.
std::string_view WithoutPlus(std::string_view number);

}  // namespace ldq
