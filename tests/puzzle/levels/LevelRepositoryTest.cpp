/*
 * Tests how a LevelRepository finds, changes and reloads levels, and how DataSerializer and
 * AnalyzeLevel treat good and bad bytes. The repository works on a backend in memory that the
 * fixture fills with serialized levels. Since the tests share that backend with the repository,
 * they can damage its bytes beforehand, inspect them afterwards, or open a second repository to
 * see what was really written.
 */
#include "puzzle/levels/LevelRepository.h"

#include "puzzle/data/LevelData.h"
#include "puzzle/data/LevelDataClasses.h"
#include "puzzle/diagnostics/Debug.h"
#include "serializer/DataClasses.h"

#include <gtest/gtest.h>

#include <map>

namespace Puzzle {
namespace {

// Sorted maps hold the bytes, so chain and item names are listed in ascending order. The maps are
// public to let tests bypass the interface.
class MemoryBackend final : public IRepositoryBackend {
public:
    std::map<std::string, std::map<std::string, Bytes>> chains;
    bool isEditable = true;

    bool IsEditable() const override { return isEditable; }
    std::vector<std::string> GetChainsList() override { return Keys(chains); }
    // The index operator creates a missing chain, so asking for an unknown one gives an empty list
    // and leaves an empty chain behind.
    std::vector<std::string> GetItemNamesList(const std::string& chain) override { return Keys(chains[chain]); }
    std::optional<Bytes> ReadData(const std::string& chain, const std::string& item) override {
        // This lookup may create the chain as well; the end iterator in the next line then belongs
        // to the same inner map. A missing item gives nullopt, which differs from an item with no
        // bytes.
        const auto found = chains[chain].find(item);
        return found == chains[chain].end() ? std::nullopt : std::optional(found->second);
    }
    // Writing does not look at isEditable. A refused change in the tests must therefore come from
    // the repository, not from here.
    bool WriteData(const std::string& chain, const std::string& item, std::span<const std::uint8_t> data) override {
        chains[chain][item].assign(data.begin(), data.end());
        return true;
    }
    void RemoveData(const std::string& chain, const std::string& item) override { chains[chain].erase(item); }
    // Indexing is enough: it adds an empty chain, or leaves an existing one as it is.
    void CreateChain(const std::string& chain) override { chains[chain]; }

private:
    template <class Map>
    static std::vector<std::string> Keys(const Map& map) {
        std::vector<std::string> keys;
        for (auto& [key, value] : map) keys.push_back(key);
        return keys;
    }
};

// The width serves as a mark by which a test recognises a level after it was stored and read.
LevelData MakeLevel(int width) {
    LevelData level;
    level.GameData = std::make_shared<GameData>();
    level.GameData->BoardData = std::make_shared<BoardData>(width, 3);
    level.MetaData = std::make_shared<MetaData>();
    return level;
}

class LevelRepositoryTest : public testing::Test {
protected:
    LevelRepositoryTest() {
        // The classes must be registered before a serializer reads levels; without them, reading
        // reports a problem and gives null.
        AddLevelDataClasses(classes);
        for (const char* name : {"0001.bytes", "0002.bytes", "0003.bytes"})
            backend->chains["main"][name] = DataSerializer::Serialize(&level);
        // The same item name in a second chain shows whether lookups respect the chain part of a
        // Uid.
        backend->chains["event"]["0002.bytes"] = DataSerializer::Serialize(&level);
    }

    // Each call builds a new repository on the same backend, so a second one knows just what the
    // first has written.
    LevelRepository Open() { return {backend, DataSerializer(classes)}; }

    OrderedSerializer::DataClasses classes;
    const std::shared_ptr<MemoryBackend> backend = std::make_shared<MemoryBackend>();
    const LevelData level = MakeLevel(5);
};

TEST_F(LevelRepositoryTest, FindsLevelsAndTheirNeighbours) {
    auto repository = Open();
    const Level* found = repository.TryFindLevel("main/0002.bytes");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Uid(), "main/0002.bytes");
    EXPECT_EQ(found->Data()->GameData->BoardData->Width(), 5);
    EXPECT_EQ(repository.TryFindLevel("Main/0002.bytes"), nullptr);

    LevelChain& chain = *repository.TryGetChain("main");
    EXPECT_EQ(chain.TryGetNextLevel(found->Uid())->DbgName(), "0003.bytes");
    EXPECT_EQ(chain.TryGetPrevLevel(found->Uid())->DbgName(), "0001.bytes");
    EXPECT_EQ(chain.TryGetNextLevel("main/0003.bytes"), nullptr);
    EXPECT_EQ(chain.TryGetPrevLevel("main/0001.bytes"), nullptr);
    // The chain "main" has an item of this name too, but the Uid names another chain, so there is
    // no neighbour.
    EXPECT_EQ(chain.TryGetNextLevel("event/0002.bytes"), nullptr);
}

TEST_F(LevelRepositoryTest, KeepsChangesOfTheEditor) {
    auto repository = Open();
    LevelChain& chain = *repository.TryGetChain("main");
    // Without a given name the level gets the next number after the three present, with no
    // ".bytes" ending.
    EXPECT_EQ(chain.AddLast(MakeLevel(7)).DbgName(), "0004");
    chain.Delete("0001.bytes");
    EXPECT_EQ(repository.NewChain("new").AddLast(MakeLevel(8), "first.bytes").Uid(), "new/first.bytes");

    auto again = Open();
    // Three levels, plus the added one, minus the deleted one.
    EXPECT_EQ(again.TryGetChain("main")->Levels().size(), 3u);
    EXPECT_EQ(again.TryFindLevel("main/0004")->Data()->GameData->BoardData->Width(), 7);
    EXPECT_TRUE(again.TryFindLevel("new/first.bytes"));
}

TEST_F(LevelRepositoryTest, RefusesToChangeReadOnlyLevels) {
    auto repository = Open();
    // The switch comes after opening, so the repository has to ask the backend at the time of a
    // change.
    backend->isEditable = false;
    LevelChain& chain = *repository.TryGetChain("main");
    EXPECT_THROW(chain.AddLast(level), std::logic_error);
    EXPECT_THROW(chain.Clear(), std::logic_error);
    EXPECT_THROW(repository.NewChain("new"), std::logic_error);
    EXPECT_THROW(repository.ReloadAll(), std::logic_error);
    EXPECT_EQ(backend->chains["main"].size(), 3u);
}

TEST_F(LevelRepositoryTest, ReloadingKeepsUnreadableLevelsUnchanged) {
    auto& damaged = backend->chains["main"]["0001.bytes"];
    damaged.resize(damaged.size() / 2);
    // The copy is taken after the damage and before the reload. The comparison thus covers the
    // halved file and also the intact ones, which must keep their exact bytes.
    const auto before = backend->chains;
    auto repository = Open();
    repository.ReloadAll();
    EXPECT_EQ(backend->chains, before);
}

TEST_F(LevelRepositoryTest, ReportsProblemsToTheGivenHandler) {
    int logged = 0;
    bool isHandled = false;
    const auto log = Debug::OnException.Subscribe([&](const std::exception&) { ++logged; });
    const auto handle = [&](const std::exception&) { isHandled = true; };
    const auto expectProblem = [&](const char* problem, const auto& result) {
        EXPECT_EQ(result, nullptr) << problem;
        // The exchange clears the flag, so each case has to call the handler itself.
        EXPECT_TRUE(std::exchange(isHandled, false)) << problem;
    };
    const auto bytes = DataSerializer::Serialize(&level);
    const DataSerializer serializer(classes);
    const OrderedSerializer::DataClasses noClasses;
    expectProblem("unknown classes", DataSerializer(noClasses).Deserialize<LevelData>(bytes, handle));
    expectProblem("empty file", serializer.Deserialize<LevelData>({}, handle));
    expectProblem("record of another class", serializer.Deserialize<GameData>(bytes, handle));
    expectProblem("damaged JSON", serializer.DeserializeJson<LevelData>("{", handle));
    // A given handler takes the problem instead of the global event; without a handler, the event
    // is raised once.
    EXPECT_EQ(logged, 0);
    EXPECT_EQ(serializer.Deserialize<LevelData>({}), nullptr);
    EXPECT_EQ(logged, 1);

    EXPECT_FALSE(AnalyzeLevel(bytes, serializer).HasProblems());
    // These bytes are a proper record, but of GameData where a level is expected.
    EXPECT_TRUE(AnalyzeLevel(DataSerializer::Serialize(level.GameData.get()), serializer).HasProblems());
    EXPECT_TRUE(AnalyzeLevel({}, serializer).HasProblems());
}

TEST_F(LevelRepositoryTest, WrittenLevelsCanBeReadBack) {
    const DataSerializer serializer(classes);
    const auto bytes = DataSerializer::Serialize(&level);
    EXPECT_EQ(DataSerializer::Serialize(serializer.Deserialize<LevelData>(bytes).get()), bytes);
    const auto fromText = serializer.DeserializeJson<LevelData>(DataSerializer::SerializeJson(&level));
    EXPECT_EQ(DataSerializer::Serialize(fromText.get()), bytes);

    const auto nothing = DataSerializer::Serialize(nullptr);
    EXPECT_EQ(nothing, (std::vector<std::uint8_t>{0, 0, 0}));
    // Here null is the stored value, so a null result alone does not tell that reading failed.
    EXPECT_EQ(serializer.Deserialize<LevelData>(nothing), nullptr);
}

} // namespace
} // namespace Puzzle
