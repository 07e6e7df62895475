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

/// What the player does for a quest, besides paying for it.
struct QuestActionData {
    enum class ActionTypes : std::int32_t { None, Quon, Box };
    friend ENUM_NAMES(ActionTypes, None, Quon, Box);

    ActionTypes ActionType = ActionTypes::None;
    // A craft, and under which names its work is kept.
    QuonEnumGames MinigameType = QuonEnumGames::NONE;
    std::string TextureName, DataResultKey, EnvironmentId;
    bool TutorialEnabled = false;
    Dodi::BoxSettings BoxSettings;

    void Describe(Base::Fields& f);
};

/// A thing that comes into the room.
struct QuestCompleteResult {
    enum class ResultTypes : std::int32_t { BuyObjectSlot };
    friend ENUM_NAMES(ResultTypes, BuyObjectSlot);

    ResultTypes ResultType = ResultTypes::BuyObjectSlot;
    std::int32_t SlotId = 0, ObjectId = 0;
    void Describe(Base::Fields& f) { FIELDS(f, ResultType, SlotId, ObjectId); }
};

/// The name of a craft.
struct MinigameLocalization {
    std::string TextId;
    void Describe(Base::Fields& f) { FIELDS(f, TextId); }
};

/// One quest, as designers and servers write it.
struct QuestTaskData {
    std::string ID, TextId;
    MinigameLocalization AnnouncementLocalizationKey; // of a craft, when its room is announced
    std::int32_t Price = 0, SoftCurrencyReward = 0;   // stars
    Engine::AssetLink<Engine::Sprite> IconRef;
    QuestActionData Action;
    std::vector<QuestCompleteResult> QuestCompleteResults;

    void Describe(Base::Fields& f);
};

/// The quests of all rooms.
class QuestTaskDataConfig final : public ZephOnline::CollectionRemoteConfigsFor<QuestTaskDataConfig, QuestTaskData> {};

} // namespace Dodi
