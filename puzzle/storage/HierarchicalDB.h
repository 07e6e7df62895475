#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Named pieces of data in named directories. They can lie in memory, in a folder, or in a layer that keeps all changes
/// over a base that stays as it is. Callers walk the tree by single names; a const node can only be read.
namespace Puzzle::HierarchicalDB {

using Bytes = std::vector<std::uint8_t>;

class DirNode;

/// Stands for an entry of the store. After the entry is deleted, every operation answers false or nothing.
class Node {
public:
    virtual ~Node() = default;

    const std::string& Name() const { return name; }
    virtual bool IsValid() const = 0;

    /// Null for the root.
    std::shared_ptr<DirNode> Parent() { return GetParent(); }
    std::shared_ptr<const DirNode> Parent() const { return GetParent(); }

    /// Removes the entry with all that is in it. Only a root in memory can be deleted.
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

    /// These answer what is there already, with the new data. Null where the other kind of entry has the name.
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

/// The root of a new, empty store in memory.
std::shared_ptr<DirNode> OpenMemory();

/// The root of a store that shows `base`, with the changes that are kept in `layer`. Deletions are kept as empty
/// entries that have this prefix before the name.
inline constexpr std::string_view DeletedPrefix = "~!";
std::shared_ptr<DirNode> OpenLayered(std::shared_ptr<const DirNode> base, std::shared_ptr<DirNode> layer);

/// One line for each directory and piece of data: "./", "./a/", "./a/x". Without recursion, the data of `node` only.
std::string Ls(const DirNode& node, bool recursive);

} // namespace Puzzle::HierarchicalDB
