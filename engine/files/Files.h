#pragma once

#include "base/Signal.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class FileResult { Done, Missing, DiskFull, Failed };

/// Open file of which only parts are read.
class FileReader {
public:
    explicit FileReader(const std::string& path);
    FileReader(const FileReader&) = delete;
    ~FileReader();

    /// True if the file exists and can be read.
    explicit operator bool() const { return file >= 0; }
    std::size_t Size() const { return size; }
    /// Returns fewer bytes at the end of the file.
    std::string Read(std::size_t from, std::size_t count) const;

private:
    int file = -1;
    std::size_t size = 0;
};

// Reads and writes whole files. Writing is done when the function returns.
namespace Files {

/// Raised on the main thread when something could not be written, usually because the disk is full. The writing
/// function returns the error, too.
Base::Signal<>& DiskFull();

/// Returns a text or bytes, or nothing if there is no such file or it cannot be read.
std::optional<std::string> Read(const std::string& path);

/// Replaces the content of a file. At any moment the file has either the old or the new content, even if the program
/// crashes. Missing folders are made. With `backup`, the old file gets this name, and for a moment there is only the
/// backup. A file that is replaced without the right to read it is kept: see SetAside(). `flushFolder` can be false if
/// another file of the same folder is written right afterwards: the folder is then flushed only once, which saves half
/// of the wait for the disk.
FileResult Write(const std::string& path, std::string_view content, const std::string& backup = {},
                 bool flushFolder = true);
FileResult Append(const std::string& path, std::string_view content);
FileResult Move(const std::string& from, const std::string& to);
FileResult Copy(const std::string& from, const std::string& to);
/// Renames a file that can't be used, so that another can take its place. The new name ends with ".unreadable" and
/// maybe a number, belongs to no other file, and is logged.
FileResult SetAside(const std::string& path);
/// Deletes a file, or a folder with everything in it.
FileResult Delete(const std::string& path);
FileResult MakeFolder(const std::string& path);

bool Exists(const std::string& path);
/// Returns the names in a folder in alphabetical order. With an extension such as ".json", returns only the names that
/// have it.
std::vector<std::string> List(const std::string& folder, std::string_view extension = {});

/// True if this is the name of an entry in a folder, and cannot lead anywhere else.
bool IsName(std::string_view name);

/// Returns the path of a name that comes from outside, or nothing if it would lead out of the folder.
std::optional<std::string> Inside(const std::string& folder, std::string_view name);

} // namespace Files

enum class Packing { Gzip, Zlib };

std::string Pack(std::string_view content, Packing packing);
/// Recognises the kind of packing. Returns nothing if the data is damaged or would unpack to more than `maxSize`
/// bytes.
std::optional<std::string> Unpack(std::string_view packed, std::size_t maxSize = std::size_t(1) << 30);

} // namespace Engine
