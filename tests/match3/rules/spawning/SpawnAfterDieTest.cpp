/*
 * Kills an object that leaves boxes behind and checks where and when they appear, using a small
 * object and feature made for this test.
 */
#include "match3/rules/spawning/SpawnAfterDie.h"

#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/movement/GravityFlow.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

class PotData : public CellObjectData<PotData> {
public:
    static constexpr std::string_view Name = "Pot", Guid = "7E4C0E5A-4DF0-4F6E-9D0B-1D1B6D7B6E11";
};

class PotFeature;

/// Object that leaves boxes around it when it dies.
class Pot : public CellObject<PotData> {
public:
    Pot(const Origin& origin, const PotFeature& feature);
};

// Serves both as the rule that brings in pots and as the pattern that they share. Pot's
// constructor is defined below it, because turning the feature into a pattern needs the complete
// class.
class PotFeature : public CellObjectFeature<PotFeature, Pot>, public SpawnPattern {};

Pot::Pot(const Origin& origin, const PotFeature& feature) : CellObject(origin) {
    // The pot keeps only the address, so the feature has to outlive it.
    Add<ISpawnAfterDieCellObjectComponent>(std::make_shared<BoxCellObjectData>(3))->Pattern = &feature;
}

} // namespace

TEST(SpawnAfterDie, PlacesObjectsInItsPattern) {
    const auto rules = MakeRules();
    auto& feature = rules->Add<PotFeature>();
    // Counted from the pot in column 1, the offsets reach columns 1 to 4. Column 4 is off the
    // board and has to be ignored.
    feature.OffsetPattern = {{{0, 0}}, {{1, 0}, {2, 0}, {3, 0}}};
    const auto level = ReadLevelText("seeds 1\nmoves 9\nb = chip red, box 1\nboard\n....\n..b.\n");
    level->GameData->BoardData->GetCellDataAt(1, 0).Objects.push_back(std::make_shared<PotData>());
    Player player(level, rules);
    player.At(1, 0).GetFirstObject<Pot>()->Die();
    player.Run(100);
    // The box comes with a delay. Until then the cell stays locked, so that no piece falls into
    // its place.
    EXPECT_FALSE(player.At(1, 0).GetFirstObject<IBoxCellObject>());
    EXPECT_TRUE(player.At(1, 0).GetComponent<IGravityFlowCellComponent>()->IsLocked());
    player.Run(110);
    for (int x = 0; x < 4; ++x) {
        const auto* box = player.At(x, 0).GetFirstObject<IBoxCellObject>();
        // Column 2 began with a box of health 1 and has to end with 3 like the others. Column 0 is
        // outside the pattern.
        EXPECT_EQ(box ? box->GetComponent<IHealthCellObjectComponent>()->Health() : 0, x ? 3 : 0) << "column " << x;
    }
}
