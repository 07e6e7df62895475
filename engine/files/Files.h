#pragma once

#include "base/Signal.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class FileResult { Done, Missing, DiskFull, Failed };

/// One of which only parts are wanted.
class FileReader {
public:
    explicit FileReader(const std::string& path);
    FileReader(const FileReader&) = delete;
    ~FileReader();

    /// There is such a file, and it may be read.
    explicit operator bool() const { return file >= 0; }
    std::size_t Size() const { return size; }
    /// Fewer bytes at the end.
    std::string Read(std::size_t from, std::size_t count) const;

private:
    int file = -1;
    std::size_t size = 0;
};

/// Whole files at once. Paths are given in full; writing answers after it has happened.
namespace Files {

/// Something could not be written, mostly for this reason. Its writer has been told, too.
Base::Signal<>& DiskFull();

/// Text or bytes; none when there is no such file or it cannot be read.
std::optional<std::string> Read(const std::string& path);

/// The file holds either the old or the new content at any moment, also when the program dies. Folders are made. With a
/// `backup` the old file itself gets this name; for a moment it has only that one. The disk has the new one before the
/// call is over, unless another file of the folder is written right after it: then `isAlone` spares half of the wait.
FileResult Write(const std::string& path, std::string_view content, const std::string& backup = {},
                 bool isAlone = true);
FileResult Append(const std::string& path, std::string_view content);
FileResult Move(const std::string& from, const std::string& to);
FileResult Copy(const std::string& from, const std::string& to);
/// A file or a folder with all that is in it.
FileResult Delete(const std::string& path);
FileResult MakeFolder(const std::string& path);

bool Exists(const std::string& path);
/// The names in a folder in alphabetical order, only those with this extension (".json"), if one is given.
std::vector<std::string> List(const std::string& folder, std::string_view extension = {});

/// Whether this names an entry of a folder and cannot lead anywhere else.
bool IsName(std::string_view name);

/// The path of a name that comes from outside, or none when it would lead out of the folder.
std::optional<std::string> Inside(const std::string& folder, std::string_view name);

} // namespace Files

enum class Packing { Gzip, Zlib };

std::string Pack(std::string_view content, Packing packing);
/// Takes both kinds. None when the data is damaged or would unpack to more than `most` bytes.
std::optional<std::string> Unpack(std::string_view packed, std::size_t most = std::size_t(1) << 30);

} // namespace Engine
