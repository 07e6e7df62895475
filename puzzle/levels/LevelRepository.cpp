/*
 * Keeps levels in named chains on top of a storage backend and converts them between bytes and
 * objects with the serializer. The repository makes a chain for each name the backend lists, and
 * chains hand out Level values, which go to the shared backend for their content. A uid joins the
 * names of chain and level with a slash, and lookups split it there again. NewChain(), AddLast()
 * and ReloadAll() check that editing is allowed before they change anything.
 */
#include "puzzle/levels/LevelRepository.h"

#include "puzzle/data/LevelData.h"
#include "puzzle/diagnostics/Debug.h"

namespace Puzzle {

std::string NameOfLevel(const std::string& uid) {
    // Without a slash, find() returns npos, and adding 1 wraps it to 0, so the whole text is kept.
    const std::string file = uid.substr(uid.find('/') + 1);
    return file.substr(0, file.rfind('.'));
}

static void Write(Level& level, const LevelData& data) {
    if (!level.UpdateData(data)) throw std::runtime_error("Level '" + level.Uid() + "' cannot be written");
}

std::shared_ptr<LevelData> Level::Data(const DataSerializer::OnException& onException) const {
    const auto bytes = backend->ReadData(chainName, name);
    if (!bytes) throw std::runtime_error("Level not found!");
    return serializer.Deserialize<LevelData>(*bytes, onException);
}

std::shared_ptr<MetaData> Level::Meta() const {
    const auto data = Data();
    return data ? data->MetaData : nullptr;
}

bool Level::UpdateData(const LevelData& newData) {
    return backend->WriteData(chainName, name, DataSerializer::Serialize(&newData));
}

void Level::Renew() {
    bool isIntact = true;
    // One reported error is enough to skip the write. The object may still come back with parts
    // left out, and storing it would lose them for good.
    const auto data = Data([&](const std::exception& error) {
        isIntact = false;
        Debug::Exception(error);
    });
    if (data && isIntact) Write(*this, *data);
}

Level LevelChain::AddLast(const LevelData& levelData, std::optional<std::string> levelName) {
    CheckIsEditable();
    const std::size_t count = Levels().size(); // reads the list before the new level is in it
    if (!levelName) {
        // The twelfth level becomes "0012". The min() keeps the unsigned subtraction from wrapping
        // when the number has more than four digits.
        levelName = std::to_string(count + 1);
        levelName->insert(0, 4 - std::min<std::size_t>(levelName->size(), 4), '0');
    }
    Level level = CreateItem(*levelName);
    // Comes before Add(), so that a failed write throws while the list is still unchanged.
    Write(level, levelData);
    Add(level);
    return level;
}

const Level* LevelChain::TryGetLevelByUid(std::string_view uid) {
    // The slash must follow directly, or the chain "test" would claim "test2/0001".
    const bool isInChain = uid.starts_with(Name()) && uid.substr(Name().size()).starts_with('/');
    return isInChain ? TryGetLevelByName(uid.substr(Name().size() + 1)) : nullptr;
}

const Level* LevelChain::TryGetLevelByName(std::string_view levelName) {
    for (const Level& level : Levels())
        if (level.DbgName() == levelName) return &level;
    return nullptr;
}

const Level* LevelChain::Neighbour(std::string_view uid, int step) {
    const Level* level = TryGetLevelByUid(uid);
    if (!level) return nullptr;
    // The index is signed, so that a step back from the first level gives -1 and is rejected
    // below.
    const auto index = level - Levels().data() + step;
    return index >= 0 && index < std::ssize(Levels()) ? &Levels()[static_cast<std::size_t>(index)] : nullptr;
}

LevelRepository::LevelRepository(std::shared_ptr<IRepositoryBackend> backend, DataSerializer serializer)
    : backend(std::move(backend)), serializer(serializer) {
    Refresh();
}

LevelChain& LevelRepository::NewChain(const std::string& name) {
    CheckIsEditable();
    backend->CreateChain(name);
    // The reference outlives growth of the vector, which moves the shared pointers and not the
    // chains.
    return *chains.emplace_back(std::make_shared<LevelChain>(name, backend, serializer));
}

LevelChain* LevelRepository::TryGetChain(std::string_view name) const {
    for (auto& chain : chains)
        if (chain->Name() == name) return chain.get();
    return nullptr;
}

const Level* LevelRepository::TryFindLevel(std::string_view levelUid) const {
    for (auto& chain : chains)
        if (const Level* level = chain->TryGetLevelByUid(levelUid)) return level;
    return nullptr;
}

void LevelRepository::Refresh() {
    const auto names = backend->GetChainsList(); // keeps the present list if it throws
    // Chains that nobody else shares are destroyed here, so plain pointers to them or their levels
    // must not be kept across a refresh.
    chains.clear();
    for (auto& name : names) chains.push_back(std::make_shared<LevelChain>(name, backend, serializer));
}

void LevelRepository::ReloadAll() {
    CheckIsEditable();
    Refresh();
    for (auto& chain : chains)
        for (Level level : chain->Levels()) level.Renew();
}

void LevelRepository::CheckIsEditable() const {
    if (!IsEditable()) throw std::logic_error("can't create chain in not editable level repository");
}

ProblemList AnalyzeLevel(std::span<const std::uint8_t> bytes, const DataSerializer& serializer) {
    ProblemList report;
    // Asks for the base interface, so that readable bytes with an object of another type get their
    // own message.
    const auto data = serializer.Deserialize<OrderedSerializer::IDataStruct>(
        bytes, [&](const std::exception& error) { report.Error("Level deserialization error.").Exception(error); });
    if (data && !std::dynamic_pointer_cast<LevelData>(data))
        report.Error("Invalid deserialized object type. The Level data object must inherit the ILevelData interface.");
    return report;
}

} // namespace Puzzle
