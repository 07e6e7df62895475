#pragma once

#include <functional>
#include <string>

namespace Dodi {

/// A signed text in a file, and the file before it beside it. A file that somebody else has changed counts as lost.
class SaveFile {
public:
    /// The signature belongs to the key string: files of another one can't be read.
    SaveFile(std::string path, std::string keyString);

    /// Of the backup when the file is not valid, or has no text that will do; empty when neither has. Both are kept
    /// then, under other names.
    std::string Load(const std::function<bool(const std::string&)>& willDo = {});
    /// Not alone: another file beside it is saved right afterwards.
    bool Save(const std::string& text, bool isAlone = true);
    /// Before something else takes its place: the file stays under another name, too.
    void KeepReplaced() const;
    /// With all that is kept beside it.
    void Delete();

private:
    std::string Read(const std::string& from) const;

    std::string path, backup, keyString;
    bool isValid = false; // as it is now
};

} // namespace Dodi
