/*
 * Opens a zip archive that lies in memory, lists its entries and unpacks single ones with libzip.
 * Open() moves the bytes into an Archive, which owns both them and the zip handle; Names() and
 * Read() then work on that handle.
 */
#include "engine/content/Package.h"

#include <zip.h>

namespace Engine {

struct Package::Archive {
    const std::string bytes; // read from for as long as the archive is open
    zip_t* zip = nullptr;

    explicit Archive(std::string content) : bytes(std::move(content)) {}
    Archive(const Archive&) = delete;
    // Runs before the members are destroyed, so the bytes still exist while the handle is closed.
    // Discarding writes nothing back.
    ~Archive() {
        if (zip) zip_discard(zip);
    }
};

Package::Package(std::unique_ptr<Archive> archive) : archive(std::move(archive)) {}
Package::Package(Package&&) noexcept = default;
Package& Package::operator=(Package&&) noexcept = default;
Package::~Package() = default;

Base::Result<Package> Package::Open(std::string bytes) {
    if (bytes.empty()) return Base::Error{"This is no package: it is empty", {}};
    // On the heap, so that the buffer keeps its address when the Package is moved; libzip does not
    // copy it.
    auto archive = std::make_unique<Archive>(std::move(bytes));
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* source = zip_source_buffer_create(archive->bytes.data(), archive->bytes.size(), 0, &error);
    if (source) archive->zip = zip_open_from_source(source, ZIP_RDONLY, &error);
    // After a successful open the archive owns the source; only after a failure does it have to be
    // freed here.
    if (!archive->zip && source) zip_source_free(source);
    const std::string reason = archive->zip ? "" : zip_error_strerror(&error);
    zip_error_fini(&error);
    if (!archive->zip) return Base::Error{"This is no package: " + reason, {}};
    return Package(std::move(archive));
}

std::vector<std::string> Package::Names() const {
    std::vector<std::string> names;
    for (zip_int64_t i = 0, count = zip_get_num_entries(archive->zip, 0); i < count; ++i)
        if (const char* name = zip_get_name(archive->zip, static_cast<zip_uint64_t>(i), 0)) names.emplace_back(name);
    return names;
}

std::optional<std::string> Package::Read(std::string_view name, std::size_t most) const {
    const std::string wanted(name);
    zip_stat_t info;
    // The stated size is compared with the limit before any memory is reserved for the content.
    if (zip_stat(archive->zip, wanted.c_str(), 0, &info) != 0 || !(info.valid & ZIP_STAT_SIZE) || info.size > most)
        return {};
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(archive->zip, wanted.c_str(), 0),
                                                                  &zip_fclose);
    if (!file) return {};
    std::string content(info.size, '\0');
    // Reads to the very end, where the checksum is compared.
    std::size_t size = 0;
    zip_int64_t count = 0;
    while (size < content.size() && (count = zip_fread(file.get(), content.data() + size, content.size() - size)) > 0)
        size += static_cast<std::size_t>(count);
    char beyond = 0;
    // At the end this extra read gives 0. It gives 1 if there is more than the stated size and -1
    // if the checksum is wrong.
    if (size != content.size() || zip_fread(file.get(), &beyond, 1) != 0) return {};
    return content;
}

} // namespace Engine
