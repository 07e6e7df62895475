/*
 * Implements two kinds of stores behind the same node interface. The memory store owns its tree:
 * directories hold their children, and deleted nodes stay behind as invalid handles. The layered
 * store holds no entries itself: its nodes keep a name and a parent and look into the layer and
 * the base at each call, so that handles opened earlier see later changes. Writes go to the layer
 * alone, where an entry named with DeletedPrefix hides one of the base. Marks of directories are
 * directories and marks of data are data, so the two kinds are looked up separately.
 */
#include "puzzle/storage/HierarchicalDB.h"

#include <algorithm>
#include <utility>

namespace Puzzle::HierarchicalDB {

namespace {

template <class T>
std::shared_ptr<T> Find(const std::vector<std::shared_ptr<T>>& nodes, std::string_view name) {
    const auto found = std::find_if(nodes.begin(), nodes.end(), [&](const auto& node) { return node->Name() == name; });
    return found == nodes.end() ? nullptr : *found;
}

// Children are owned here and point back weakly, so there is no cycle. A child's handle alone
// doesn't keep its parent alive; GetParent() then returns null.
class MemoryDir final : public DirNode, public std::enable_shared_from_this<MemoryDir> {
public:
    MemoryDir(std::string name, std::weak_ptr<MemoryDir> parent)
        : DirNode(std::move(name)), parent(std::move(parent)) {}

    bool IsValid() const override { return isValid; }
    std::shared_ptr<DirNode> AddDir(std::string_view name) override;
    std::shared_ptr<DataNode> AddData(std::string_view name, Bytes data) override;
    bool Delete() override;

    void RemoveChild(const Node& child) {
        const auto isChild = [&](const auto& node) { return node.get() == &child; };
        std::erase_if(dirs, isChild);
        std::erase_if(datas, isChild);
    }

private:
    std::shared_ptr<DirNode> GetParent() const override { return parent.lock(); }
    Dirs GetDirs() const override { return dirs; }
    Datas GetDatas() const override { return datas; }
    std::shared_ptr<DirNode> GetDir(std::string_view name) const override { return Find(dirs, name); }
    std::shared_ptr<DataNode> GetData(std::string_view name) const override { return Find(datas, name); }

    const std::weak_ptr<MemoryDir> parent;
    Dirs dirs;
    Datas datas;
    bool isValid = true;
};

class MemoryData final : public DataNode {
public:
    MemoryData(std::string name, std::weak_ptr<MemoryDir> parent)
        : DataNode(std::move(name)), parent(std::move(parent)) {}

    bool IsValid() const override { return data.has_value(); }
    std::optional<Bytes> GetData() const override { return data; }
    bool OverrideData(Bytes newData) override {
        if (!data) return false;
        data = std::move(newData);
        return true;
    }
    bool Delete() override {
        if (!data) return false;
        data.reset();
        if (const auto dir = parent.lock()) dir->RemoveChild(*this);
        return true;
    }

private:
    std::shared_ptr<DirNode> GetParent() const override { return parent.lock(); }

    const std::weak_ptr<MemoryDir> parent;
    // Empty bytes, not nullopt, which means deleted: otherwise the first OverrideData() of
    // AddData() would refuse a new entry.
    std::optional<Bytes> data = Bytes();
};

std::shared_ptr<DirNode> MemoryDir::AddDir(std::string_view name) {
    if (!isValid || Find(datas, name)) return nullptr;
    if (auto existing = Find(dirs, name)) return existing;
    return dirs.emplace_back(std::make_shared<MemoryDir>(std::string(name), weak_from_this()));
}

std::shared_ptr<DataNode> MemoryDir::AddData(std::string_view name, Bytes data) {
    if (!isValid || Find(dirs, name)) return nullptr;
    auto node = Find(datas, name);
    if (!node) node = datas.emplace_back(std::make_shared<MemoryData>(std::string(name), weak_from_this()));
    node->OverrideData(std::move(data));
    return node;
}

bool MemoryDir::Delete() {
    if (!isValid) return false;
    // Leaving the parent's list may drop the last reference to this directory, while its children
    // are still to be deleted.
    const auto keepAlive = shared_from_this();
    if (const auto owner = parent.lock()) owner->RemoveChild(*this);
    // Iterates over copies, because each child's Delete() calls RemoveChild() on this directory
    // and changes the lists.
    for (auto& dir : Dirs(dirs)) dir->Delete();
    for (auto& data : Datas(datas)) data->Delete();
    isValid = false;
    return true;
}

// Such names are reserved: a layered directory neither creates nor finds entries under them.
// DeletionMarkOf("a") gives "~!a".
bool IsDeletionMark(std::string_view name) { return name.starts_with(DeletedPrefix); }

std::string DeletionMarkOf(std::string_view name) { return std::string(DeletedPrefix).append(name); }

class LayeredDir;

class LayeredData final : public DataNode {
public:
    LayeredData(std::string name, std::shared_ptr<LayeredDir> parent)
        : DataNode(std::move(name)), parent(std::move(parent)) {}

    bool IsValid() const override;
    std::optional<Bytes> GetData() const override;
    bool OverrideData(Bytes data) override;
    bool Delete() override;

private:
    std::shared_ptr<DirNode> GetParent() const override;

    const std::shared_ptr<LayeredDir> parent;
};

/// Directory of a layered store. Looks into base and layer at each call. The layer has a directory for each one of the
/// base that is not deleted.
class LayeredDir final : public DirNode, public std::enable_shared_from_this<LayeredDir> {
public:
    LayeredDir(std::string name, std::shared_ptr<LayeredDir> parent, std::shared_ptr<const DirNode> base,
               std::shared_ptr<DirNode> layer)
        : DirNode(std::move(name)), parent(std::move(parent)), base(std::move(base)), layer(std::move(layer)) {}

    // Checks the whole chain up to the root, which has no parent and is always valid. Deleting a
    // directory thus invalidates handles to everything below it.
    bool IsValid() const override { return !parent || (parent->IsValid() && parent->HasDir(Name())); }

    std::shared_ptr<DirNode> AddDir(std::string_view name) override {
        if (!IsValid() || IsDeletionMark(name) || HasData(name)) return nullptr;
        // The mark has to go first: while it exists, HasDir() is false and the GetDir() below
        // would return null.
        if (const auto mark = layer->FindDirNode(DeletionMarkOf(name))) mark->Delete();
        return layer->AddDir(name) ? GetDir(name) : nullptr;
    }

    std::shared_ptr<DataNode> AddData(std::string_view name, Bytes data) override {
        if (!IsValid() || IsDeletionMark(name) || HasDir(name)) return nullptr;
        if (const auto mark = layer->FindDataNode(DeletionMarkOf(name))) mark->Delete();
        return layer->AddData(name, std::move(data)) ? GetData(name) : nullptr;
    }

    bool Delete() override {
        if (!parent || !IsValid()) return false;
        // A directory that exists only in the layer is just removed. One that the base has also
        // needs a mark, or it would show up again.
        if (const auto changedDir = parent->layer->FindDirNode(Name())) changedDir->Delete();
        if (parent->base && parent->base->FindDirNode(Name())) parent->layer->AddDir(DeletionMarkOf(Name()));
        return true;
    }

    bool HasDir(std::string_view name) const {
        return !layer->FindDirNode(DeletionMarkOf(name)) &&
               (layer->FindDirNode(name) || (base && base->FindDirNode(name)));
    }
    bool HasData(std::string_view name) const {
        return !layer->FindDataNode(DeletionMarkOf(name)) && (layer->FindDataNode(name) || FindInBase(name));
    }
    std::shared_ptr<const DataNode> FindInBase(std::string_view name) const {
        return base ? base->FindDataNode(name) : nullptr;
    }
    DirNode& Layer() const { return *layer; }

    /// Only looks at all directories: GetDir() creates each one in the layer.
    static void MakeLayerDirs(const DirNode& dir) {
        for (auto& child : dir.AllDirNodes()) MakeLayerDirs(*child);
    }

private:
    std::shared_ptr<DirNode> GetParent() const override { return parent; }

    std::shared_ptr<DirNode> GetDir(std::string_view name) const override {
        if (!IsValid() || IsDeletionMark(name) || !HasDir(name)) return nullptr;
        // Creates the directory even for a mere look-up, so that each LayeredDir has a layer to
        // write to. For a directory that the base lacks, the base passed on is null.
        auto inLayer = layer->AddDir(name);
        if (!inLayer) return nullptr;
        return std::make_shared<LayeredDir>(std::string(name), Self(), base ? base->FindDirNode(name) : nullptr,
                                            std::move(inLayer));
    }
    std::shared_ptr<DataNode> GetData(std::string_view name) const override {
        if (!IsValid() || IsDeletionMark(name) || !HasData(name)) return nullptr;
        return std::make_shared<LayeredData>(std::string(name), Self());
    }

    // GetDir() drops marks and deleted names, and AddMissing() skips names already listed. With a
    // and b in the base and b, c and ~!a in the layer, the result is b, c.
    Dirs GetDirs() const override {
        Dirs result;
        const auto get = [this](auto& name) { return GetDir(name); };
        if (base) AddMissing(result, base->AllDirNodes(), get);
        AddMissing(result, layer->AllDirNodes(), get);
        return result;
    }
    Datas GetDatas() const override {
        Datas result;
        const auto get = [this](auto& name) { return GetData(name); };
        if (base) AddMissing(result, base->AllDataNodes(), get);
        AddMissing(result, layer->AllDataNodes(), get);
        return result;
    }
    static void AddMissing(auto& result, const auto& nodes, const auto& get) {
        for (auto& node : nodes) {
            if (Find(result, node->Name())) continue;
            if (auto found = get(node->Name())) result.push_back(std::move(found));
        }
    }

    std::shared_ptr<LayeredDir> Self() const { return std::const_pointer_cast<LayeredDir>(shared_from_this()); }

    // Shared, unlike in MemoryDir: a handle keeps its ancestors alive, and no cycle arises because
    // directories don't store their children.
    const std::shared_ptr<LayeredDir> parent;
    const std::shared_ptr<const DirNode> base; // may be null
    const std::shared_ptr<DirNode> layer;
};

bool LayeredData::IsValid() const { return parent->IsValid() && parent->HasData(Name()); }

std::optional<Bytes> LayeredData::GetData() const {
    if (!IsValid()) return {};
    if (const auto changed = parent->Layer().FindDataNode(Name())) return changed->GetData();
    // Not null here: IsValid() found the entry in the layer or the base, and the layer doesn't
    // have it.
    return parent->FindInBase(Name())->GetData();
}

// Writes the whole data to the layer, which from then on hides that of the base.
bool LayeredData::OverrideData(Bytes data) { return IsValid() && parent->Layer().AddData(Name(), std::move(data)); }

bool LayeredData::Delete() {
    if (!IsValid()) return false;
    if (const auto changed = parent->Layer().FindDataNode(Name())) changed->Delete();
    // Without the mark the base's entry would show again. The data of the mark is empty, as only
    // its name counts.
    if (parent->FindInBase(Name())) parent->Layer().AddData(DeletionMarkOf(Name()), {});
    return true;
}

std::shared_ptr<DirNode> LayeredData::GetParent() const { return parent; }

// Puts the directory first, then its subdirectories, then its own data: with a/x and y in the
// root, the lines are ./, ./a/, ./a/x, ./y.
void List(const DirNode& dir, const std::string& path, bool recursive, std::string& lines) {
    lines += path + "/\n";
    if (recursive)
        for (auto& child : dir.AllDirNodes()) List(*child, path + "/" + child->Name(), true, lines);
    for (auto& data : dir.AllDataNodes()) lines += path + "/" + data->Name() + "\n";
}

} // namespace

std::shared_ptr<DirNode> OpenMemory() { return std::make_shared<MemoryDir>(".", std::weak_ptr<MemoryDir>()); }

std::shared_ptr<DirNode> OpenLayered(std::shared_ptr<const DirNode> base, std::shared_ptr<DirNode> layer) {
    const auto root = std::make_shared<LayeredDir>(".", nullptr, std::move(base), std::move(layer));
    // Needs the finished root, since GetDir() calls shared_from_this(), which fails within a
    // constructor.
    LayeredDir::MakeLayerDirs(*root);
    return root;
}

std::string Ls(const DirNode& node, bool recursive) {
    std::string lines;
    List(node, node.Name(), recursive, lines);
    return lines;
}

} // namespace Puzzle::HierarchicalDB
