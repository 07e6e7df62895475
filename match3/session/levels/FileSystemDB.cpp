/*
 * Implements the store's nodes on top of the file system. A node holds only its path and its
 * parent and asks the disk at each call, so it may outlive its entry, and IsValid() tells whether
 * the entry is still there. Children own their parents while folders keep no list of children, so
 * there are no ownership cycles. Failed reads and changes are reported through Debug::Exception()
 * and then returned as null, false or nullopt.
 */
#include "match3/session/levels/FileSystemDB.h"

#include "engine/files/Files.h"
#include "puzzle/diagnostics/Debug.h"

#include <filesystem>

namespace Puzzle::HierarchicalDB {

namespace {

namespace Files = Engine::Files;
namespace fs = std::filesystem;

/// Returns whether an entry could be changed, and reports it if not.
bool CheckDone(Engine::FileResult result, const std::string& path) {
    if (result == Engine::FileResult::Done) return true;
    Debug::Exception(std::runtime_error("The entry " + path + " cannot be changed"));
    return false;
}

/// Returns file_type::none if the path can't be examined.
fs::file_type KindOf(const std::string& path) {
    // The overload with an error code does not throw. It follows symbolic links, so a link to a
    // folder counts as a folder.
    std::error_code unknown;
    return fs::status(path, unknown).type();
}

// Views the bytes without copying them, so the data must outlive the result.
std::string_view Text(const Bytes& data) { return {reinterpret_cast<const char*>(data.data()), data.size()}; }

// File and Folder refer to each other. Members of File that need the complete Folder are defined
// below it.
class Folder;

class File final : public DataNode {
public:
    // The node's name is the last part of the path: "0001.bytes" for "levels/main/0001.bytes".
    File(const std::string& path, std::shared_ptr<Folder> parent)
        : DataNode(fs::path(path).filename()), path(path), parent(std::move(parent)) {}

    bool IsValid() const override { return KindOf(path) == fs::file_type::regular; }
    std::optional<Bytes> GetData() const override {
        const auto content = Files::Read(path);
        if (!content) {
            Debug::Exception(std::runtime_error("The file " + path + " cannot be read"));
            return {};
        }
        return Bytes(content->begin(), content->end());
    }
    bool OverrideData(Bytes data) override;
    // An entry that is already gone gives false without a report; only a failed deletion is
    // reported.
    bool Delete() override { return IsValid() && CheckDone(Files::Delete(path), path); }

private:
    std::shared_ptr<DirNode> GetParent() const override;

    const std::string path;
    const std::shared_ptr<Folder> parent;
};

// Must be owned by a shared_ptr, because Make() passes shared_from_this() to the children.
class Folder final : public DirNode, public std::enable_shared_from_this<Folder> {
public:
    Folder(const std::string& path, std::shared_ptr<Folder> parent)
        : DirNode(fs::path(path).filename()), path(path), parent(std::move(parent)) {}

    bool IsValid() const override { return KindOf(path) == fs::file_type::directory; }
    // A folder opened by OpenFolder() has no parent and so refuses to be deleted through the
    // store.
    bool Delete() override { return parent && IsValid() && CheckDone(Files::Delete(path), path); }

    std::shared_ptr<DirNode> AddDir(std::string_view name) override {
        if (!Files::IsName(name) || !CheckDone(Files::MakeFolder(PathOf(name)), PathOf(name))) return nullptr;
        return Make<Folder>(name);
    }
    std::shared_ptr<DataNode> AddData(std::string_view name, Bytes data) override {
        if (!Files::IsName(name)) return nullptr;
        // Make() rather than Existing(), since the file need not be on disk yet.
        auto file = Make<File>(name);
        return file->OverrideData(std::move(data)) ? file : nullptr;
    }

private:
    std::shared_ptr<DirNode> GetParent() const override { return parent; }

    Dirs GetDirs() const override { return All<Folder, Dirs>(); }
    Datas GetDatas() const override { return All<File, Datas>(); }
    std::shared_ptr<DirNode> GetDir(std::string_view name) const override { return Existing<Folder>(name); }
    std::shared_ptr<DataNode> GetData(std::string_view name) const override { return Existing<File>(name); }

    std::string PathOf(std::string_view name) const { return path + "/" + std::string(name); }

    template <class T>
    std::shared_ptr<T> Make(std::string_view name) const {
        // In a const method shared_from_this() yields a pointer to const, but children store their
        // parent as non-const.
        return std::make_shared<T>(PathOf(name), std::const_pointer_cast<Folder>(shared_from_this()));
    }
    template <class T>
    std::shared_ptr<T> Existing(std::string_view name) const {
        // IsValid() also checks the kind of entry, so asking for a file under the name of a folder
        // gives null.
        auto node = Files::IsName(name) ? Make<T>(name) : nullptr;
        return node && node->IsValid() ? node : nullptr;
    }
    template <class T, class List>
    List All() const {
        List nodes;
        // The listing mixes files and folders. Existing() drops those of the other kind, and
        // entries that have vanished since.
        for (auto& name : Files::List(path))
            if (auto node = Existing<T>(name)) nodes.push_back(std::move(node));
        return nodes;
    }

    const std::string path;
    const std::shared_ptr<Folder> parent;
};

// Converting to a DirNode pointer requires the complete Folder.
std::shared_ptr<DirNode> File::GetParent() const { return parent; }

bool File::OverrideData(Bytes data) {
    // Files::Write() would create missing folders, so a folder that was deleted meanwhile would come back.
    return CheckDone(parent->IsValid() ? Files::Write(path, Text(data)) : Engine::FileResult::Missing, path);
}

} // namespace

// Does not touch the disk: a missing folder gives a node whose IsValid() is false, not null. The
// null parent marks the root.
std::shared_ptr<DirNode> OpenFolder(const std::string& path) { return std::make_shared<Folder>(path, nullptr); }

} // namespace Puzzle::HierarchicalDB
