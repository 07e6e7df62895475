/*
 * Keeps one level open for editing and connects it to a folder of level files. Edited holds the
 * work, uid names the stored level it belongs to (empty for a new one), and stored holds that
 * level's serialized data from when it was opened. Open reads a level and passes it through Begin
 * to SetUid. Changes lead to a delayed write of a draft file, which RestoreDraft picks up at the
 * next start or change of folder. The draft is written, read and deleted only while the folder's
 * lock is ours.
 */
#include "match3/editor/LevelEditor.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "match3/editor/EditorRules.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/session/SimulationLog.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/session/levels/Match3LevelManager.h"
#include "puzzle/data/LevelData.h"

#include <filesystem>

namespace Puzzle::Match3 {

namespace {

const std::string Extension = "." + std::string(FileDescriptions::LevelExtension);
constexpr const char* LockName = "level in work.lock"; // not that of the game, which may use the same folder

LevelRepository ReadFolder(const std::string& folder) {
    return {std::make_shared<FileBasedRepositoryBackend>(OpenLevels(folder), true), LevelReader()};
}

/// Calls `read` with a function that it must call with each problem. Returns null if there is a problem, or no board.
std::shared_ptr<const LevelData> ReadWhole(auto read) {
    // Problems arrive in two ways: through onError, after which data may still be returned, or as
    // an exception. Both end in null, so that a level read with gaps isn't opened and then saved
    // over the complete one.
    bool isWhole = true;
    const auto onError = [&](const std::exception& error) {
        Engine::Log::Error(error.what());
        isWhole = false;
    };
    std::shared_ptr<const LevelData> data;
    try {
        data = read(onError);
    } catch (const std::exception& error) {
        onError(error);
    }
    return isWhole && data && data->GameData && data->GameData->BoardData ? data : nullptr;
}

} // namespace

std::shared_ptr<const LevelData> TryRead(const Level& level) {
    return ReadWhole([&](auto& onError) { return level.Data(onError); });
}

LevelEditor::LevelEditor(std::shared_ptr<const GameRules> rules)
    : Edited(std::move(rules), LevelReader(), ContentVersion()), folder(EditorFolder()),
      lock(std::in_place, folder, LockName), repository(ReadFolder(folder)) {
    Engine::App().The<SimulationLog>(); // logs what can't be read of a level
    // A starting value; SetUid replaces it as soon as a stored level is opened.
    if (!repository.Chains().empty()) chainName = repository.Chains().front()->Name();
    const std::string lastUid = Engine::App().preferences.GetText(CurrentLevelKey);
    if (lastUid.empty() || !Open(lastUid)) DefaultNewLevel();
    // Needs the last level to be open already, because the draft is compared with uid and stored.
    RestoreDraft();
    events += Engine::App().Paused.Subscribe([this] { StoreDraft(); }); // a phone may end a paused program
    events += Engine::App().Quitting.Subscribe([this] {
        // Comes first so that listeners can put pending input into Edited before the draft is
        // written.
        SaveInput.Raise();
        StoreDraft();
    });
    events += Edited.Changed.Subscribe([this] {
        // A running routine is not restarted, so steady editing can't put off the write. Changes
        // at 0, 1 and 2 seconds are stored together at 3; one at 4 starts the next wait.
        if (!draftRoutine.IsRunning()) draftRoutine.Start([this] { return StoreDraftSoon(); });
    });
}

std::string LevelEditor::DraftFile() const { return folder + "/level in work"; }

// First line of the draft: uid, a tab, and a hash by which RestoreDraft notices that the stored
// level has changed. The hash is compared in a later run, so it must be stable between runs, which
// std::hash does not promise.
std::string LevelEditor::DraftHeader() const {
    return uid + "\t" + std::to_string(Base::StableHash({reinterpret_cast<const char*>(stored.data()), stored.size()}));
}

void LevelEditor::StoreDraft() {
    bool isKept = true;
    if (Edited.IsSaved()) {
        DeleteDraft();
    } else {
        const Bytes bytes = DataSerializer::Serialize(Edited.SaveLevel().get());
        const std::string draft = DraftHeader() + "\n" + std::string(bytes.begin(), bytes.end());
        // Without the lock nothing is written and the changes count as not kept, so another
        // holder's draft isn't overwritten.
        isKept = lock->IsOurs() && Engine::Files::Write(DraftFile(), draft) == Engine::FileResult::Done;
    }
    if (std::exchange(keepsChanges, isKept) != isKept) Edited.Changed.Raise(); // shows or removes a warning
}

/// The program may end at any time, so changes are kept soon after they were made.
Engine::Routine LevelEditor::StoreDraftSoon() {
    constexpr double Pause = 3; // seconds; later changes are kept with the first one
    co_await Engine::RealSeconds(Pause);
    StoreDraft();
}

void LevelEditor::RestoreDraft() {
    if (!lock->IsOurs() || !Engine::Files::Exists(DraftFile())) return;
    const std::string draft = Engine::Files::Read(DraftFile()).value_or("");
    // From "A/1", a tab and "77" in the first line, draftUid becomes "A/1". The draft of a new
    // level starts with the tab and gives an empty draftUid.
    const std::string header = draft.substr(0, draft.find('\n')), draftUid = header.substr(0, header.find('\t'));
    // Skips the header and its line break. Without a line break the header is the whole text and
    // size() + 1 would lie past the end, hence the min; bytes is then empty.
    const Bytes bytes(draft.begin() + static_cast<std::ptrdiff_t>(std::min(header.size() + 1, draft.size())),
                      draft.end());
    const auto level = ReadWhole([&](auto& onError) { return LevelReader().Deserialize<LevelData>(bytes, onError); });
    if (!level) { // maybe another version of the editor can read it
        Engine::Files::SetAside(DraftFile());
        return;
    }
    // Sets uid and stored to the level the draft was made from. If that can't be opened, a new
    // level takes its place, so the draft isn't attached to an unrelated one. This must precede
    // ReplaceWith, as opening a level replaces the content of Edited.
    if (draftUid != uid && (draftUid.empty() || !Open(draftUid))) DefaultNewLevel();
    Edited.ReplaceWith(level);
    if (header != DraftHeader()) stored.clear(); // the file has changed since then
}

void LevelEditor::DeleteDraft() const {
    if (lock->IsOurs()) Engine::Files::Delete(DraftFile());
}

void LevelEditor::DiscardChanges() {
    DeleteDraft();
    // The copy keeps the argument apart from uid, which SetUid assigns while it still uses its
    // parameter.
    if (Edited.HasSteps() && (uid.empty() || !Open(std::string(uid)))) DefaultNewLevel();
}

bool LevelEditor::SetFolder(const std::string& newFolder) {
    std::error_code error; // a folder that can't be reached can't be used either
    if (!std::filesystem::is_directory(newFolder, error)) return false;
    // Must run before folder and lock change, since the path of the draft and the right to write
    // it depend on them.
    StoreDraft(); // restored when the present folder is opened again
    Engine::App().preferences.SetText(LevelRepositoryFolderKey, newFolder);
    Engine::App().preferences.Save(); // else its unsaved changes would not be found after a crash
    folder = newFolder;
    // emplace destroys the former lock before it makes the new one, which matters when the same
    // folder is chosen again.
    lock.emplace(folder, LockName);
    repository = ReadFolder(folder);
    chainName = repository.Chains().empty() ? "" : repository.Chains().front()->Name();
    LevelRepositoryChanged.Raise();
    // Leaves the former folder's level first; a draft with the same uid in the new folder would
    // otherwise be taken for that level.
    DefaultNewLevel();
    RestoreDraft();
    return true;
}

// Removes just the preference; the folder that is open stays in use.
void LevelEditor::ForgetFolder() { Engine::App().preferences.Delete(LevelRepositoryFolderKey); }

void LevelEditor::DefaultNewLevel() { OpenNew(MakeNewLevel(10, 10)); }

// Reads the level anew, while `stored` keeps its state from opening. Both pass through the same
// serializer, so they can be compared byte by byte. Empty for a new, missing or unreadable level.
LevelEditor::Bytes LevelEditor::ReadStored() const {
    const Level* level = uid.empty() ? nullptr : repository.TryFindLevel(uid);
    const auto data = level ? TryRead(*level) : nullptr;
    return data ? DataSerializer::Serialize(data.get()) : Bytes();
}

void LevelEditor::Begin(const std::string& levelUid, const std::shared_ptr<const LevelData>& level) {
    // Comes before SetUid, whose OtherLevelOpened listeners should already find the new content.
    Edited.Open(level);
    SetUid(levelUid, DataSerializer::Serialize(level.get()));
}

void LevelEditor::SetUid(const std::string& levelUid, Bytes newStored) {
    // Has to be worked out before uid is overwritten. An empty uid counts as another level, since
    // two new levels can't be told apart by it; reopening after Save does not.
    const bool isOtherLevel = levelUid.empty() || levelUid != uid;
    uid = levelUid;
    // "A/1" gives chain "A". A new level keeps the previous chain, in which Move then continues.
    if (!uid.empty()) chainName = uid.substr(0, uid.find('/'));
    stored = std::move(newStored);
    if (!uid.empty()) Engine::App().preferences.SetText(CurrentLevelKey, uid); // opened at the next start
    if (isOtherLevel) OtherLevelOpened.Raise();
}

void LevelEditor::Refresh() {
    try {
        repository.Refresh();
    } catch (const std::exception& error) { // the folder is gone
        return Engine::Log::Error(error.what());
    }
    LevelRepositoryChanged.Raise();
}

const Level* LevelEditor::RefreshAndFind(const std::string& levelUid) {
    Refresh();
    return repository.TryFindLevel(levelUid);
}

// Reads before it touches anything, so on failure the current level stays open as it was.
bool LevelEditor::Open(const std::string& levelUid) {
    const Level* found = repository.TryFindLevel(levelUid);
    const auto data = found ? TryRead(*found) : nullptr;
    if (data)
        Begin(levelUid, data);
    else
        Engine::Log::Error("can't find level with uid=" + levelUid + " in repository");
    return data != nullptr;
}

bool LevelEditor::Move(int step) {
    LevelChain* chain = repository.TryGetChain(chainName);
    if (!chain) {
        Engine::Log::Error("chain not selected");
        return false;
    }
    const Level* next = nullptr;
    // An open level leads to its neighbor; without a uid the chain's first level is taken,
    // whatever the step.
    if (!uid.empty())
        next = step > 0 ? chain->TryGetNextLevel(uid) : chain->TryGetPrevLevel(uid);
    else if (!chain->Levels().empty())
        next = &chain->Levels().front();
    if (next) return Open(next->Uid());
    // Past either end uid is emptied while Edited keeps its content. The next call therefore goes
    // to the first level.
    uid.clear();
    Edited.Changed.Raise();
    return false;
}

// --- saving

LevelChain& LevelEditor::GetOrAddChain(std::string_view name) {
    LevelChain* chain = repository.TryGetChain(name);
    return chain ? *chain : repository.NewChain(std::string(name));
}

bool LevelEditor::Save() {
    const Level* found = repository.TryFindLevel(uid);
    if (!found) return false;
    Level level = *found;
    if (!level.UpdateData(*Edited.SaveLevel())) return false;
    // Only after a successful write, else a failure could cost the draft as well. Open then reads
    // the file back, which brings `stored` up to date.
    DeleteDraft();
    return Open(level.Uid());
}

// Returns an empty text on success, else a message for the designer. An existing level of that
// name is overwritten.
std::string LevelEditor::SaveAs(const std::string& chain, const std::string& name) {
    constexpr std::size_t MaxLength = 15;
    constexpr const char* SpecialSymbols = "level's name can't contain special symbols";
    if (Base::Trim(chain).empty()) return "chain name can't be empty";
    // SetUid takes everything before the first slash of a uid as the chain, so a chain name can't
    // contain one.
    if (chain.find_first_of("/\\") != chain.npos) return SpecialSymbols;
    try {
        LevelChain& target = GetOrAddChain(chain); // the chain stays, even if the name is refused
        if (Base::Trim(name).empty()) return "level name can't be empty";
        if (name.find_first_of(".:/\\") != name.npos) return SpecialSymbols;
        // Counted in UTF-16 units, not bytes: 15 Cyrillic letters take 30 bytes in UTF-8 and still
        // pass.
        if (Base::ToUtf16(name).size() > MaxLength) return "level name can't contain more than 15 characters";
        const Level* existing = target.TryGetLevelByName(name + Extension);
        if (!existing)
            target.AddLast(*Edited.SaveLevel(), name + Extension);
        else if (!Level(*existing).UpdateData(*Edited.SaveLevel()))
            return "the level cannot be written";
    } catch (const std::exception& error) {
        return error.what();
    }
    DeleteDraft();
    Refresh(); // sorts a new level by its name
    return Open(chain + "/" + name + Extension) ? "" : "the level cannot be read";
}

std::string LevelEditor::MoveToTrash() {
    const Level* found = RefreshAndFind(uid);
    if (!found) return "there is no level " + uid;
    const Level level = *found;
    if (level.ChainName() == TrashChain) return "";
    LevelChain& chain = *repository.TryGetChain(level.ChainName());
    const Level* next = chain.TryGetPrevLevel(uid);
    if (!next) next = chain.TryGetNextLevel(uid);
    // Chosen before the deletion, while uid still has neighbors, and kept as text because `next`
    // points into a chain that is about to change.
    const std::string nextUid = next ? next->Uid() : "";

    try {
        LevelChain& trash = GetOrAddChain(TrashChain);
        std::string name = level.DbgName();
        // If "5" is taken, "5 2" is tried, then "5 3", until a name is free.
        for (int number = 2; trash.TryGetLevelByName(name); ++number)
            name = Base::Format("{0} {1}{2}", NameOfLevel(level.Uid()), number, Extension);
        const auto storedLevel = TryRead(level);
        // The trash receives the level as stored; the edited state is used if the file can't be
        // read whole.
        trash.AddLast(storedLevel ? *storedLevel : *Edited.SaveLevel(), name);
        try {
            // Copying comes before deleting, so a failure in between can't lose the level. The
            // rethrown error reaches the outer handler, which returns its text.
            chain.Delete(level.DbgName());
        } catch (...) { // the level could not be deleted: drop its copy
            trash.Delete(name);
            throw;
        }
    } catch (const std::exception& error) {
        return error.what();
    }
    LevelRepositoryChanged.Raise();
    if (nextUid.empty() || !Open(nextUid)) DefaultNewLevel();
    return "";
}

} // namespace Puzzle::Match3
