#pragma once

#include "base/EnumNames.h"
#include "engine/content/AssetLoad.h"
#include "engine/drawing/Sprite.h"
#include "online/configs/FeatureConfig.h"
#include "rooms/boxes/BoxSettings.h"

namespace Dodi {

enum class QuonEnumGames : std::int32_t {
    NONE,
    FLORIST,
    PENDULUM,
    POTTER,
    DIGIT,
    SCREWS,
    WOOD_TURNING,
    STRING_PULL,
    WOOD_BURNING,
    GLASSBLOWER,
    PAINTBALL,
};
ENUM_NAMES(QuonEnumGames, NONE, FLORIST, PENDULUM, POTTER, DIGIT, SCREWS, WOOD_TURNING, STRING_PULL, WOOD_BURNING,
           GLASSBLOWER, PAINTBALL);

/// What the player has to do for a quest besides paying for it: nothing, a craft, or unpacking a box.
struct QuestActionData {
    enum class ActionTypes : std::int32_t { None, Quon, Box };
    friend ENUM_NAMES(ActionTypes, None, Quon, Box);

    ActionTypes ActionType = ActionTypes::None;
    // For a craft: its kind, and the names under which its pictures and the player's choices are saved.
    QuonEnumGames MinigameType = QuonEnumGames::NONE;
    std::string TextureName, DataResultKey, EnvironmentId;
    bool TutorialEnabled = false;
    Dodi::BoxSettings BoxSettings;

    void Describe(Base::Fields& f);
};

/// Object that appears in the room after a quest.
struct QuestCompleteResult {
    enum class ResultTypes : std::int32_t { BuyObjectSlot };
    friend ENUM_NAMES(ResultTypes, BuyObjectSlot);

    ResultTypes ResultType = ResultTypes::BuyObjectSlot;
    std::int32_t SlotId = 0, ObjectId = 0;
    void Describe(Base::Fields& f) { FIELDS(f, ResultType, SlotId, ObjectId); }
};

/// Name of a craft, as key of a text.
struct MinigameLocalization {
    std::string TextId;
    void Describe(Base::Fields& f) { FIELDS(f, TextId); }
};

/// One quest, as the content or the server describes it.
struct QuestTaskData {
    std::string ID, TextId;
    MinigameLocalization AnnouncementLocalizationKey; // name of its craft in the preview of the room
    std::int32_t Price = 0, SoftCurrencyReward = 0;   // in stars
    Engine::AssetLink<Engine::Sprite> IconRef;
    QuestActionData Action;
    std::vector<QuestCompleteResult> QuestCompleteResults;

    void Describe(Base::Fields& f);
};

/// The quests of all rooms.
class QuestTaskDataConfig final : public ZephOnline::CollectionRemoteConfigsFor<QuestTaskDataConfig, QuestTaskData> {};

} // namespace Dodi
