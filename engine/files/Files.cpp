/*
 * Reads, replaces, moves and lists files, and turns the error numbers of the system into a
 * FileResult. Write() is the centre: it fills a temporary file next to the target, flushes it to
 * the disk, and renames it over the target, so that readers see either the old or the new content.
 * Copy() builds on Read() and Write(), and Move() falls back to Copy() and Delete() between disks.
 * Failures of Write() and Append() also raise DiskFull() on the main thread.
 */
#include "engine/files/Files.h"

#include "engine/app/Log.h"
#include "engine/app/MainThread.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Engine {

FileReader::FileReader(const std::string& path)
    : file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) { // opening a pipe would wait otherwise
    // Folders, pipes and devices can be opened too, but have no fixed size to read. They are
    // closed again, and the reader then counts as not open.
    struct stat status {};
    if (file >= 0 && fstat(file, &status) == 0 && S_ISREG(status.st_mode))
        size = static_cast<std::size_t>(status.st_size);
    else if (file >= 0)
        close(std::exchange(file, -1));
}

FileReader::~FileReader() {
    if (file >= 0) close(file);
}

std::string FileReader::Read(std::size_t from, std::size_t count) const {
    // Limits the count to what is left of the file, without an underflow if `from` lies behind the
    // end. With a size of 10, Read(8, 5) asks for 2 bytes and Read(12, 5) for none.
    std::string bytes(std::min(count, size - std::min(from, size)), '\0');
    std::size_t readCount = 0;
    while (readCount < bytes.size()) {
        const auto read =
            pread(file, &bytes[readCount], bytes.size() - readCount, static_cast<off_t>(from + readCount));
        // A signal may interrupt the read, which is then repeated. At 0 the file has become
        // shorter since it was opened, and the result is cut to what was read.
        if (read == 0 || (read < 0 && errno != EINTR)) break;
        readCount += read > 0 ? static_cast<std::size_t>(read) : 0;
    }
    bytes.resize(readCount);
    return bytes;
}

namespace Files {

namespace fs = std::filesystem;

namespace {

FileResult ResultOf(int error) {
    if (error == 0) return FileResult::Done;
    if (error == ENOENT) return FileResult::Missing;
    const bool isDiskFull = error == ENOSPC || error == EDQUOT || error == EROFS; // also if the disk is read-only
    return isDiskFull ? FileResult::DiskFull : FileResult::Failed;
}

FileResult ResultOf(const std::error_code& error) { return ResultOf(error.value()); }

// Returns 0 or the error number. One write() may take only a part of the content, so the loop goes
// on with the rest, and repeats a call that a signal has interrupted.
int WriteAll(int file, std::string_view content) {
    while (!content.empty()) {
        const auto written = write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return errno;
        content.remove_prefix(written > 0 ? static_cast<std::size_t>(written) : 0);
    }
    return 0;
}

// `flags` decides between replacing (O_TRUNC) and adding (O_APPEND). The first error is the one
// returned, but the file is closed in any case. Errors of fsync() and close() count too, because a
// full disk may show up only there.
int WriteAndFlush(const std::string& path, std::string_view content, int flags) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | flags, 0644);
    if (file < 0) return errno;
    int error = WriteAll(file, content);
    if (!error && fsync(file) != 0) error = errno;
    if (close(file) != 0 && !error) error = errno;
    return error;
}

/// Raises DiskFull() for any error, since the player would lose what they do from now on.
FileResult ReportFailure(FileResult result) {
    if (result != FileResult::Done) OnMainThread([] { DiskFull().Raise(); });
    return result;
}

// After a rename, the folder must be written to the disk, too.
void FlushFolder(const fs::path& folder) {
    // A path without a folder, such as "a.json", has an empty parent, which stands for the current
    // folder.
    const int file = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0) return;
    fsync(file);
    close(file);
}

/// Renames a file, and replaces `to`. If `to` exists but may not be read, for instance because another user has written
/// it, it is set aside: the program can't have taken over its content.
int Replace(const std::string& from, const std::string& to) {
    // AT_EACCESS asks for the effective user, whose rights open() would use. The check for EACCES
    // matters: if `to` doesn't exist, the error is ENOENT, and there is nothing to set aside.
    const bool isUnreadable = faccessat(AT_FDCWD, to.c_str(), R_OK, AT_EACCESS) != 0 && errno == EACCES;
    if (isUnreadable && SetAside(to) != FileResult::Done) return EACCES;
    return rename(from.c_str(), to.c_str()) == 0 ? 0 : errno;
}

} // namespace

Base::Signal<>& DiskFull() {
    // Made at the first call, so other static objects can use it whatever the order in which they
    // are initialised.
    static Base::Signal<> full;
    return full;
}

std::optional<std::string> Read(const std::string& path) {
    const FileReader file(path);
    if (!file) return {};
    std::string content = file.Read(0, file.Size());
    // A part of a file is treated like a file that can't be read, so callers don't mistake it for
    // the whole.
    if (content.size() < file.Size()) return {};
    return content;
}

FileResult Write(const std::string& path, std::string_view content, const std::string& backup, bool flushFolder) {
    const fs::path folder = fs::path(path).parent_path();
    std::error_code ignored; // if there is no folder, the file cannot be opened below
    fs::create_directories(folder, ignored);
    // The temporary file is in the same folder, hence on the same disk, where rename() replaces
    // the target in one step. One left over from a crash is simply overwritten.
    const std::string temporary = path + ".new";
    int error = WriteAndFlush(temporary, content, O_TRUNC);
    // The order matters: the new content is already on the disk before the old file gives up its
    // name. Without an old file there is nothing to back up, and the step is left out.
    if (!error && !backup.empty() && Exists(path)) error = Replace(path, backup);
    if (!error) error = Replace(temporary, path);
    if (error)
        unlink(temporary.c_str());
    else if (flushFolder)
        FlushFolder(folder);
    return ReportFailure(ResultOf(error));
}

// Writes into the file itself, without a temporary one. If this fails midway, a part of the
// content may have been added.
FileResult Append(const std::string& path, std::string_view content) {
    std::error_code ignored;
    fs::create_directories(fs::path(path).parent_path(), ignored);
    return ReportFailure(ResultOf(WriteAndFlush(path, content, O_APPEND)));
}

FileResult Move(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::rename(from, to, error);
    if (error == std::errc::cross_device_link) { // `to` is on another disk
        const FileResult copied = Copy(from, to);
        // The original is deleted only after the copy has been written completely.
        return copied == FileResult::Done ? Delete(from) : copied;
    }
    if (!error) FlushFolder(fs::path(to).parent_path());
    return ResultOf(error);
}

FileResult Copy(const std::string& from, const std::string& to) {
    const auto content = Read(from);
    // The content passes through memory as a whole. A source that exists but can't be read is
    // reported as Missing, too.
    return content ? Write(to, *content) : FileResult::Missing;
}

FileResult SetAside(const std::string& path) {
    const std::string firstName = path + ".unreadable";
    std::string newPath = firstName;
    // Looks for the first free name: "a.json.unreadable", then "a.json.unreadable2",
    // "a.json.unreadable3" and so on.
    for (int number = 2; Exists(newPath); ++number) newPath = firstName + std::to_string(number);
    const FileResult result = Move(path, newPath);
    Log::Error(path + " can't be used, and " +
               (result == FileResult::Done ? "is kept as " + newPath : "can't be renamed"));
    return result;
}

FileResult Delete(const std::string& path) {
    std::error_code error;
    const auto count = fs::remove_all(path, error);
    if (error) return ResultOf(error);
    // Removing a path that doesn't exist is no error for the library, and only the count of 0
    // shows it.
    return count > 0 ? FileResult::Done : FileResult::Missing;
}

FileResult MakeFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return ResultOf(error);
}

bool Exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

std::vector<std::string> List(const std::string& folder, std::string_view extension) {
    std::vector<std::string> names;
    std::error_code error;
    // The variants with `error` don't throw. A missing folder gives an empty list, and an error on
    // the way ends the list early. The system returns entries in no particular order, hence the
    // sorting below.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::string name = entry->path().filename();
        if (name.ends_with(extension)) names.push_back(std::move(name));
    }
    std::sort(names.begin(), names.end());
    return names;
}

bool IsName(std::string_view name) {
    return !name.empty() && name != "." && name != ".." &&
           name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

std::optional<std::string> Inside(const std::string& folder, std::string_view name) {
    if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return {};
    // The added slashes let one search find ".." at the start, in the middle and at the end:
    // "a/.." becomes "/a/../" and is rejected, while "a..b" is accepted.
    if (("/" + std::string(name) + "/").find("/../") != std::string::npos) return {};
    std::string path = folder;
    // An empty folder gets no slash, which would turn a relative path into one from the root.
    if (!path.empty() && path.back() != '/') path += '/';
    return path.append(name);
}

} // namespace Files

} // namespace Engine
