#pragma once

#include "app/storage/StorageItem.h"
#include "meta/quests/QuestTaskData.h"
#include "rooms/objects/QuonVisualComponent.h"

#include <optional>

namespace QuonMinigames {
struct MinigameResult;
}

namespace Dodi {

/// What the player has chosen in crafts, and how the pictures of his things lay in their frames.
class QuonStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "QUON";
    static constexpr int StorageVersion = 1;

    struct MinigameData {
        std::string Key, Result; // JSON: a number for each part
        void Describe(Base::Fields& f) { f("Key", Key)("Result", Result); }
    };
    struct SpriteParams {
        float PositionX = 0, PositionY = 0, ParentSizeX = 0, ParentSizeY = 0, SizeX = 0, SizeY = 0;
        void Describe(Base::Fields& f);
    };
    /// What is known about the player's way with a kind of craft.
    struct MinigameProperties {
        QuonEnumGames MinigameType{};
        bool IsTutorialShown = false;
        std::map<std::string, std::int32_t> ShowCount;
        void Describe(Base::Fields& f);
    };
    std::vector<MinigameData> MinigameDataResults;
    std::vector<MinigameProperties> MinigamesProperties; // one for each kind that was played
    std::string SaveId;                                  // given when it is first saved, for good
    std::string FinishedQuest; // for which something was made, until its thing stands in the room
    std::map<std::string, SpriteParams> SpritesParams; // by picture

    void Describe(Base::Fields& f) override;
};

/// The files with the pictures of what the player has made. They travel with the copy of the save on the server.
class CraftPictures final {
public:
    /// Of the save that is there now: those that have a file, or those that lack it.
    static std::vector<std::string> Names(bool haveFile);
    /// None for any other name.
    static std::optional<std::string> Read(const std::string& name);
    static void Write(const std::string& name, const std::string& png);
    static void Delete(const std::vector<std::string>& names);
};

/// Keeps what the player has made. The pictures are files beside the save: "vase_0.png" and "vase_0_shadow.png".
class CraftedThings final {
public:
    /// The player begins to make something of this kind.
    static void Begin(QuonEnumGames kind);
    void Keep(const std::string& textureName, const std::string& dataKey, const QuonMinigames::MinigameResult& result);

    /// Those that are there, of so many.
    std::vector<SpritePair> LoadPictures(const std::string& textureName, int count);
    /// They are read again when somebody wants to see them.
    void UnloadPictures(const std::string& textureName, int count);
    /// By part: "material", "decor".
    static std::map<std::string, std::string> ChoicesOf(const std::string& dataKey);

private:
    std::map<std::string, SpritePair> loaded;
};

} // namespace Dodi
