#pragma once

#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/levels/Chain.h"
#include "puzzle/levels/DataSerializer.h"

namespace Puzzle {

class LevelData;
class MetaData;

// File name extensions, without the dot.
namespace FileDescriptions {
inline constexpr std::string_view LevelExtension = "bytes", ReplayExtension = "m3r";
}

/// Returns the name of a level without its chain and extension: "0012" for "test/0012.bytes".
std::string NameOfLevel(const std::string& uid);

/// Reference to a stored level. It caches nothing: each access reads the level again.
class Level {
public:
    Level(std::string name, std::string chainName, std::shared_ptr<IRepositoryBackend> backend,
          DataSerializer serializer)
        : name(std::move(name)), chainName(std::move(chainName)), backend(std::move(backend)), serializer(serializer) {}

    /// Returns "<name of the chain>/<name of the level>".
    std::string Uid() const { return chainName + "/" + name; }
    const std::string& ChainName() const { return chainName; }
    const std::string& DbgName() const { return name; }

    /// Data() and Meta() return null if the level cannot be read, and leave out parts that cannot. The reasons go to
    /// the handler or, without one, to the engine's log. They throw if the backend has no such item. Meta() is also
    /// null for levels without metadata.
    std::shared_ptr<LevelData> Data(const DataSerializer::OnException& onException = {}) const;
    std::shared_ptr<MetaData> Meta() const;

    /// Returns true if the level was stored.
    bool UpdateData(const LevelData& newData);

    /// Rewrites the level in the current format. A level that cannot be read without loss stays unchanged.
    void Renew();

private:
    std::string name, chainName;
    std::shared_ptr<IRepositoryBackend> backend;
    DataSerializer serializer;
};

class LevelChain final : public Chain<Level> {
public:
    LevelChain(std::string name, std::shared_ptr<IRepositoryBackend> backend, DataSerializer serializer)
        : Chain(std::move(name), std::move(backend)), serializer(serializer) {}

    const std::vector<Level>& Levels() { return Items(); }

    /// Stores a new level and adds it to the end of the list. Without a name, the level gets its number: "0001".
    Level AddLast(const LevelData& levelData, std::optional<std::string> levelName = {});

    /// These functions return null if there is no such level. The pointers are valid until the chain changes.
    const Level* TryGetLevelByUid(std::string_view uid);
    const Level* TryGetLevelByName(std::string_view levelName);
    const Level* TryGetNextLevel(std::string_view uid) { return Neighbour(uid, 1); }
    const Level* TryGetPrevLevel(std::string_view uid) { return Neighbour(uid, -1); }

    std::string GetItemName(const Level& level) const override { return level.DbgName(); }

protected:
    Level CreateItem(const std::string& itemName) override { return {itemName, Name(), backend, serializer}; }

private:
    const Level* Neighbour(std::string_view uid, int step);

    DataSerializer serializer;
};

/// All levels of a backend, in chains.
class LevelRepository {
public:
    LevelRepository(std::shared_ptr<IRepositoryBackend> backend, DataSerializer serializer);

    bool IsEditable() const { return backend->IsEditable(); }
    const std::vector<std::shared_ptr<LevelChain>>& Chains() const { return chains; }

    LevelChain& NewChain(const std::string& name);

    /// Returns the first chain with this name, or null.
    LevelChain* TryGetChain(std::string_view name) const;
    const Level* TryFindLevel(std::string_view levelUid) const;

    /// Reads the list of chains again, to find what others have changed in the backend.
    void Refresh();

    /// Refreshes, and rewrites every level in the current format.
    void ReloadAll();

private:
    void CheckIsEditable() const;

    std::shared_ptr<IRepositoryBackend> backend;
    DataSerializer serializer;
    std::vector<std::shared_ptr<LevelChain>> chains;
};

/// Returns the reasons why the bytes are no valid level.
ProblemList AnalyzeLevel(std::span<const std::uint8_t> bytes, const DataSerializer& serializer);

} // namespace Puzzle
