#include "match3/editor/LevelEditor.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Preferences.h"
#include "match3/editor/EditorRules.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "puzzle/data/LevelData.h"

#include <filesystem>

namespace Puzzle::Match3 {

namespace {

const std::string Extension = "." + std::string(FileDescriptions::LevelExtension);

std::string FindFolder() {
    auto& preferences = Engine::App().preferences;
    std::string folder = preferences.GetText(LevelEditor::LevelRepositoryFolderKey);
    if (!folder.empty() && std::filesystem::is_directory(folder)) return folder;
    preferences.Delete(LevelEditor::LevelRepositoryFolderKey);
    folder = Engine::App().settings.dataFolder + "/levels";
    if (!std::filesystem::exists(folder)) {
        std::filesystem::create_directories(Engine::App().settings.dataFolder);
        std::filesystem::copy(Engine::App().settings.contentFolder + "/levels", folder,
                              std::filesystem::copy_options::recursive);
    }
    return folder;
}

LevelRepository ReadFolder(const std::string& folder) {
    return {std::make_shared<FileBasedRepositoryBackend>(folder, true), LevelReader()};
}

} // namespace

std::string NameOfLevel(const std::string& uid) {
    const std::string file = uid.substr(uid.find('/') + 1);
    return file.substr(0, file.rfind('.'));
}

LevelEditor::LevelEditor(std::shared_ptr<const GameRules> rules)
    : Edited(std::move(rules), LevelReader()), folder(FindFolder()), repository(ReadFolder(folder)) {
    const std::string last = Engine::App().preferences.GetText(CurrentLevelKey);
    if (!repository.TryFindLevel(last) || !Open(last)) OpenNew(MakeNewLevel(10, 10));
}

bool LevelEditor::SetFolder(const std::string& newFolder) {
    if (!std::filesystem::is_directory(newFolder)) return false;
    Engine::App().preferences.SetText(LevelRepositoryFolderKey, newFolder);
    folder = newFolder;
    repository = ReadFolder(folder);
    OpenNew(MakeNewLevel(10, 10));
    return true;
}

void LevelEditor::Begin(const std::string& levelUid, const std::shared_ptr<const LevelData>& level) {
    Edited.Open(level);
    uid = levelUid;
    Engine::App().preferences.SetText(CurrentLevelKey, uid);
}

bool LevelEditor::Open(const std::string& levelUid) {
    const Level* found = repository.TryFindLevel(levelUid);
    const auto data = found ? found->Data() : nullptr;
    const bool isWhole = data && data->GameData && data->GameData->BoardData;
    if (isWhole)
        Begin(levelUid, data);
    else
        Engine::Log::Error("can't find level with uid=" + levelUid + " in repository");
    return isWhole;
}

bool LevelEditor::Move(int step) {
    const Level* present = repository.TryFindLevel(uid);
    LevelChain* chain = present ? repository.TryGetChain(present->ChainName()) : nullptr;
    if (!chain) return false;
    const Level* next = step > 0 ? chain->TryGetNextLevel(uid) : chain->TryGetPrevLevel(uid);
    return next && Open(next->Uid());
}

// --- keeping it

LevelChain& LevelEditor::GetOrAddChain(std::string_view name) {
    LevelChain* chain = repository.TryGetChain(name);
    return chain ? *chain : repository.NewChain(std::string(name));
}

bool LevelEditor::Save() {
    const Level* present = repository.TryFindLevel(uid);
    if (!present) return false;
    Level level = *present;
    if (!level.UpdateData(*Edited.SaveLevel())) return false;
    Edited.SetSaved();
    return true;
}

std::string LevelEditor::SaveAs(const std::string& chainName, const std::string& name) {
    constexpr std::size_t Longest = 15;
    constexpr std::string_view Special = ".:/\\";
    if (name.empty()) return "level name can't be empty";
    if (chainName.empty()) return "chain name can't be empty";
    if ((name + chainName).find_first_of(Special) != std::string::npos)
        return "level's name can't contain special symbols";
    if (name.size() > Longest) return "level name can't contain more than 15 characters";
    LevelChain& chain = GetOrAddChain(chainName);
    const std::string before = std::exchange(uid, chainName + "/" + name + Extension);
    if (chain.TryGetLevelByName(name + Extension)) {
        if (Save()) return "";
        uid = before;
        return "the level cannot be written";
    }
    chain.AddLast(*Edited.SaveLevel(), name + Extension);
    Edited.SetSaved();
    return "";
}

void LevelEditor::MoveToTrash() {
    const Level* present = repository.TryFindLevel(uid);
    if (!present || present->ChainName() == TrashChain) return;
    const Level level = *present;
    LevelChain& trash = GetOrAddChain(TrashChain);
    std::string name = level.DbgName();
    for (int number = 2; trash.TryGetLevelByName(name); ++number)
        name = Base::Format("{0} {1}{2}", NameOfLevel(level.Uid()), number, Extension);
    trash.AddLast(*level.Data(), name);
    if (!Move(-1) && !Move(1)) OpenNew(MakeNewLevel(10, 10));
    repository.TryGetChain(level.ChainName())->Delete(level.DbgName());
}

} // namespace Puzzle::Match3
