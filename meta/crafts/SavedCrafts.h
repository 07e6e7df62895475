#pragma once

#include "app/storage/StorageItem.h"
#include "base/BackgroundResult.h"
#include "base/Signal.h"
#include "meta/quests/QuestTaskData.h"
#include "rooms/objects/QuonVisualComponent.h"

#include <optional>

namespace QuonMinigames {
struct MinigameResult;
}

namespace Dodi {

/// Record of the player's crafts: their choices, and where each picture lies in its frame.
class QuonStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "QUON";
    static constexpr int StorageVersion = 1;

    struct MinigameData {
        std::string Key, Result; // Result: JSON with the chosen index for each part
        void Describe(Base::Fields& f) { f("Key", Key)("Result", Result); }
    };
    struct SpriteParams {
        float PositionX = 0, PositionY = 0, ParentSizeX = 0, ParentSizeY = 0, SizeX = 0, SizeY = 0;
        void Describe(Base::Fields& f);
    };
    /// What is known about one kind of craft. The game doesn't use the last two fields, and resets them whenever the
    /// player begins a craft of this kind.
    struct MinigameProperties {
        QuonEnumGames MinigameType{};
        bool IsTutorialShown = false;
        std::map<std::string, std::int32_t> ShowCount;
        void Describe(Base::Fields& f);
    };
    std::vector<MinigameData> MinigameDataResults;
    std::vector<MinigameProperties> MinigamesProperties; // one for each kind that was played
    std::string SaveId;                                  // GUID; created at the first change
    std::string FinishedQuest;                           // quest whose craft is finished, until its object appears
    std::map<std::string, SpriteParams> SpritesParams;   // by name of the picture

    void Describe(Base::Fields& f) override;
};

/// Picture files of what the player has made. They are uploaded and downloaded with the save.
class CraftPictures final {
public:
    /// Return the names of the pictures that belong to the current save: those that have a file on this device, and
    /// those that lack it.
    static std::vector<std::string> StoredNames() { return Names(true); }
    static std::vector<std::string> MissingNames() { return Names(false); }
    /// Returns the PNG file; nullopt if it is missing, or the save doesn't know the name.
    static std::optional<std::string> Read(const std::string& name);
    static void Write(const std::string& name, const std::string& png);
    static void Delete(const std::vector<std::string>& names);

private:
    static std::vector<std::string> Names(bool haveFile);
};

/// Saves and loads what the player has made. The pictures are files beside the save, such as "vase_0.png" and
/// "vase_0_shadow.png".
class SavedCrafts final {
public:
    /// Called when the player begins a craft of this kind.
    static void Begin(QuonEnumGames kind);
    /// Saves the result of a craft: the player's choices under `dataKey`, the pictures in files whose names begin with
    /// `textureName`. If a name is empty, its part is not saved. The files are written in the background, but always
    /// before the save.
    void SaveResult(const std::string& textureName, const std::string& dataKey,
                    const QuonMinigames::MinigameResult& result);
    /// True while the pictures of the last craft are being written.
    bool IsWriting() const { return writing.HasBegun() && !writing.IsReady(); }

    /// Returns up to `count` pictures. Missing ones are left out.
    std::vector<SpritePair> LoadPictures(const std::string& textureName, int count);
    /// Frees pictures. They are loaded again when needed. While the disk is full, they stay in memory.
    void UnloadPictures(const std::string& textureName, int count);
    /// Returns what the player has chosen, by part such as "material" or "decor".
    static std::map<std::string, std::string> ChoicesOf(const std::string& dataKey);

private:
    using Files = std::map<std::string, std::string>; // contents by path

    /// Returns the files that could not be written.
    static Files Write(Files files);
    void FinishWriting();

    std::map<std::string, SpritePair> loaded;
    Files unwritten; // files that failed, for example on a full disk; the next craft writes them again
    Base::BackgroundResult<Files> writing;
    Base::Connection saving;
};

} // namespace Dodi
