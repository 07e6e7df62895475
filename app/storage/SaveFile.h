#pragma once

#include <functional>
#include <string>

namespace Dodi {

/// File with a signed text, and a backup of the previous file. A file that was changed outside the game counts as lost.
class SaveFile {
public:
    /// The signature depends on `keyString`: files that were written with another one can't be read.
    SaveFile(std::string path, std::string keyString);

    /// Returns the text of the file, or of the backup if the file is invalid or `isUsable` refuses its text. Returns an
    /// empty text if neither can be used; both are kept under other names then.
    std::string Load(const std::function<bool(const std::string&)>& isUsable = {});
    /// Returns false if the file can't be written. Pass false for `flushFolder` if another file in the same folder is
    /// saved right afterwards: this saves time.
    bool Save(const std::string& text, bool flushFolder = true);
    /// Keeps a copy of the file, before something else replaces it.
    void KeepReplaced() const;
    /// Deletes the file, its backup and all copies.
    void Delete();

private:
    std::string Read(const std::string& filePath) const;

    std::string path, backup, keyString;
    bool isValid = false; // the file on the disk can be read
};

} // namespace Dodi
