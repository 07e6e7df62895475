/*
 * Opens, reads and builds zip archives wholly in memory by means of libzip. Open() keeps the
 * packed bytes in the object and lists the names once; Read() then unpacks a single entry on
 * demand from those same bytes. Pack() goes the other way: it adds each file as a source, lets
 * zip_close() write the result into a growing buffer, and reads that buffer back as a string. Much
 * of the care goes into ownership, since libzip takes over a source only when a call succeeds.
 */
#include "engine/files/Archive.h"

#include <zip.h>

#include <stdexcept>

namespace Engine {

namespace {

// The library takes over the source only if opening succeeds, so a failure has to free it here.
// The deleter is zip_discard, which drops the archive without writing, so an exception in Pack()
// leaves no half-written result behind.
std::unique_ptr<zip_t, void (*)(zip_t*)> OpenZip(zip_source_t* source, int flags) {
    zip_t* archive = source ? zip_open_from_source(source, flags, nullptr) : nullptr;
    if (source && !archive) zip_source_free(source);
    return {archive, zip_discard};
}

void Check(bool isDone) {
    if (!isDone) throw std::runtime_error("The archive cannot be packed");
}

} // namespace

std::shared_ptr<const Archive> Archive::Open(std::string bytes) {
    if (bytes.empty()) return nullptr;
    // The constructor is private, so std::make_shared could not reach it.
    std::shared_ptr<Archive> result(new Archive(std::move(bytes)));
    // The zero for the third argument means that the library neither copies nor frees the bytes.
    // They must stay in place as long as the archive does: `bytes` is declared before `archive`,
    // and is therefore destroyed after it.
    result->archive =
        OpenZip(zip_source_buffer_create(result->bytes.data(), result->bytes.size(), 0, nullptr), ZIP_RDONLY);
    if (!result->archive) return nullptr;
    for (zip_int64_t i = 0, count = zip_get_num_entries(result->archive.get(), 0); i < count; ++i) {
        const char* name = zip_get_name(result->archive.get(), static_cast<zip_uint64_t>(i), 0);
        // Entries that end with a slash are folders, which have no content to read.
        if (name && !std::string_view(name).ends_with('/')) result->names.emplace_back(name);
    }
    return result;
}

std::optional<std::string> Archive::Read(std::string_view name, std::size_t maxSize) const {
    zip_stat_t entry;
    const std::string key(name);
    // The stated size is compared with the limit before any memory of that size is requested.
    if (zip_stat(archive.get(), key.c_str(), 0, &entry) != 0 || entry.size > maxSize) return {};
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(archive.get(), entry.index, 0),
                                                                 zip_fclose);
    std::string content(entry.size, '\0');
    if (!file || zip_fread(file.get(), content.data(), entry.size) != static_cast<zip_int64_t>(entry.size)) return {};
    char extraByte; // the library compares the checksum when a read reaches the end
    // At this point the stated size has been read, so only 0, the regular end, is accepted. A
    // negative result is an error such as a wrong checksum, and 1 means that the data goes on.
    if (zip_fread(file.get(), &extraByte, 1) != 0) return {};
    return content;
}

std::string Archive::Pack(const std::vector<std::pair<std::string, std::string>>& files) {
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    Check(target != nullptr);
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> ownedTarget(target, zip_source_free);
    zip_source_keep(target); // the archive frees it once, `ownedTarget` a second time
    // The buffer is still empty and thus no archive yet. With ZIP_TRUNCATE the library starts a
    // new one and doesn't look for existing entries.
    auto archive = OpenZip(target, ZIP_TRUNCATE);
    Check(archive != nullptr);
    for (auto& [name, content] : files) {
        // The content is not copied: the library reads it during zip_close(), so `files` must stay
        // unchanged until then.
        zip_source_t* source = zip_source_buffer(archive.get(), content.data(), content.size(), 0);
        // A name that occurs twice makes this fail, since ZIP_FL_OVERWRITE is not given.
        const bool isAdded = source && zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0;
        if (!isAdded) zip_source_free(source); // otherwise the archive owns it
        Check(isAdded);
    }
    Check(zip_close(archive.get()) == 0);
    // A successful zip_close() has already freed the archive, and discarding it again would free
    // it twice. After a failed one, Check() throws while `archive` still owns it.
    archive.release();

    zip_stat_t written;
    Check(zip_source_stat(target, &written) == 0 && zip_source_open(target) == 0);
    std::string bytes(written.size, '\0');
    Check(zip_source_read(target, bytes.data(), written.size) == static_cast<zip_int64_t>(written.size));
    zip_source_close(target);
    return bytes;
}

} // namespace Engine
