#pragma once

#include <string>

namespace Dodi {

/// A signed text in a file, and the file before it beside it. A file that somebody else has changed counts as lost.
class SaveFile {
public:
    /// The signature belongs to the key string: files of another one can't be read.
    SaveFile(std::string path, std::string keyString);

    /// Of the backup when the file is not valid; empty when neither is.
    std::string Load();
    bool Save(const std::string& text);
    /// With its backup.
    void Delete();

private:
    std::string Read(const std::string& from) const;

    std::string path, backup, keyString;
    bool isValid = false; // as it is now
};

} // namespace Dodi
