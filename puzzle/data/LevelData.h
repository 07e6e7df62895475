#pragma once

#include "puzzle/data/BoardData.h"
#include "puzzle/data/MetaData.h"

namespace Puzzle {

/// Stored board and random seeds of a level.
class GameData final : public OrderedSerializer::DataClass<GameData> {
public:
    static constexpr std::string_view Guid = "2559ACFF-FC41-4B33-B047-154B08A356CF";

    /// Newly generated seeds are below this number.
    static constexpr std::int32_t SeedMaxValue = 99'999;

    bool GenerateSeed = true;    // each game gets a new seed
    std::int32_t SeedIndex = -1; // index of the seed in SeedsList; -1: a random one of the list
    std::vector<std::int32_t> SeedsList;
    std::shared_ptr<Puzzle::BoardData> BoardData;

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Stored level.
class LevelData final : public OrderedSerializer::DataClass<LevelData> {
public:
    static constexpr std::string_view Guid = "02CE695A-D8D4-4C2A-A02F-337EBA1CA7E5";

    std::shared_ptr<Puzzle::GameData> GameData;
    std::shared_ptr<Puzzle::MetaData> MetaData;

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle
