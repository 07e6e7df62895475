#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Tree of named directories and data entries. It is kept in memory, in a folder, or as a layer of changes over an
// unchanged base. Look-ups take one name at a time, not a path. Const nodes can only be read.
namespace Puzzle::HierarchicalDB {

using Bytes = std::vector<std::uint8_t>;

class DirNode;

/// Handle to a directory or data entry. Once the entry is deleted, all operations return false, null or nothing.
class Node {
public:
    virtual ~Node() = default;

    const std::string& Name() const { return name; }
    virtual bool IsValid() const = 0;

    /// Null for the root.
    std::shared_ptr<DirNode> Parent() { return GetParent(); }
    std::shared_ptr<const DirNode> Parent() const { return GetParent(); }

    /// Deletes the entry with all its contents. A root can only be deleted if it is that of a store in memory.
    virtual bool Delete() = 0;

protected:
    explicit Node(std::string name) : name(std::move(name)) {}

private:
    virtual std::shared_ptr<DirNode> GetParent() const = 0;

    const std::string name;
};

class DataNode : public Node {
public:
    virtual std::optional<Bytes> GetData() const = 0;
    virtual bool OverrideData(Bytes data) = 0;

protected:
    using Node::Node;
};

class DirNode : public Node {
public:
    using Dirs = std::vector<std::shared_ptr<DirNode>>;
    using Datas = std::vector<std::shared_ptr<DataNode>>;

    Dirs AllDirNodes() { return GetDirs(); }
    Datas AllDataNodes() { return GetDatas(); }
    std::vector<std::shared_ptr<const DirNode>> AllDirNodes() const { return Readable(GetDirs()); }
    std::vector<std::shared_ptr<const DataNode>> AllDataNodes() const { return Readable(GetDatas()); }

    std::shared_ptr<DirNode> FindDirNode(std::string_view childName) { return GetDir(childName); }
    std::shared_ptr<DataNode> FindDataNode(std::string_view childName) { return GetData(childName); }
    std::shared_ptr<const DirNode> FindDirNode(std::string_view childName) const { return GetDir(childName); }
    std::shared_ptr<const DataNode> FindDataNode(std::string_view childName) const { return GetData(childName); }

    /// These functions create an entry or return the existing one. AddData also replaces the data of an existing entry.
    /// Both return null if an entry of the other kind has the name.
    virtual std::shared_ptr<DirNode> AddDir(std::string_view childName) = 0;
    virtual std::shared_ptr<DataNode> AddData(std::string_view childName, Bytes data) = 0;

protected:
    using Node::Node;

private:
    template <class T>
    static std::vector<std::shared_ptr<const T>> Readable(const std::vector<std::shared_ptr<T>>& nodes) {
        return {nodes.begin(), nodes.end()};
    }

    virtual Dirs GetDirs() const = 0;
    virtual Datas GetDatas() const = 0;
    virtual std::shared_ptr<DirNode> GetDir(std::string_view childName) const = 0;
    virtual std::shared_ptr<DataNode> GetData(std::string_view childName) const = 0;
};

/// Creates an empty store in memory and returns its root.
std::shared_ptr<DirNode> OpenMemory();

/// Name prefix of the empty entries by which a layer marks deletions.
inline constexpr std::string_view DeletedPrefix = "~!";
/// Returns the root of a store that shows `base` with the changes kept in `layer`. All changes are written to `layer`.
std::shared_ptr<DirNode> OpenLayered(std::shared_ptr<const DirNode> base, std::shared_ptr<DirNode> layer);

/// Lists directories and data entries, one per line: "./", "./a/", "./a/x". Without `recursive`, subdirectories and
/// their contents are left out.
std::string Ls(const DirNode& node, bool recursive);

} // namespace Puzzle::HierarchicalDB
