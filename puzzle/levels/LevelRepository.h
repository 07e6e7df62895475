#pragma once

#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/levels/Chain.h"
#include "puzzle/levels/DataSerializer.h"

namespace Puzzle {

class LevelData;
class MetaData;

/// The endings of the names of files.
namespace FileDescriptions {
inline constexpr std::string_view LevelExtension = "bytes", ReplayExtension = "m3r";
}

/// "0012" of "test/0012.bytes".
std::string NameOfLevel(const std::string& uid);

/// Where a level is kept. It holds no data: each access reads the level anew.
class Level {
public:
    Level(std::string name, std::string chainName, std::shared_ptr<IRepositoryBackend> backend,
          DataSerializer serializer)
        : name(std::move(name)), chainName(std::move(chainName)), backend(std::move(backend)), serializer(serializer) {}

    /// The chain's name, "/" and its own.
    std::string Uid() const { return chainName + "/" + name; }
    const std::string& ChainName() const { return chainName; }
    const std::string& DbgName() const { return name; }

    /// Null when it cannot be read; the reasons are in the engine's log. Throws when there is no such item.
    std::shared_ptr<LevelData> Data() const;
    std::shared_ptr<MetaData> Meta() const;

    /// Answers whether the level is kept.
    bool UpdateData(const LevelData& newData);

    /// Writes the level in the present form. One that cannot be read without loss stays as it is.
    void Renew();

private:
    std::shared_ptr<LevelData> Read(const DataSerializer::OnException& onException) const;

    std::string name, chainName;
    std::shared_ptr<IRepositoryBackend> backend;
    DataSerializer serializer;
};

class LevelChain final : public Chain<Level> {
public:
    LevelChain(std::string name, std::shared_ptr<IRepositoryBackend> backend, DataSerializer serializer)
        : Chain(std::move(name), std::move(backend)), serializer(serializer) {}

    const std::vector<Level>& Levels() { return Items(); }

    /// Without a name the level is called after its number: "0001".
    Level AddLast(const LevelData& levelData, std::optional<std::string> levelName = {});

    /// All of these answer null where there is no such level. The pointers hold until the chain changes.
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

    /// The first of that name, or null.
    LevelChain* TryGetChain(std::string_view name) const;
    const Level* TryFindLevel(std::string_view levelUid) const;

    /// Lists the chains anew, to see what came to the backend by other ways.
    void Refresh();

    /// Refreshes and writes every level in the present form.
    void ReloadAll();

private:
    void CheckIsEditable() const;

    std::shared_ptr<IRepositoryBackend> backend;
    DataSerializer serializer;
    std::vector<std::shared_ptr<LevelChain>> chains;
};

/// What keeps the bytes from being a level.
ProblemList AnalyzeLevel(std::span<const std::uint8_t> bytes, const DataSerializer& serializer);

} // namespace Puzzle
