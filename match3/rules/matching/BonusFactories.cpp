/*
 * Creates the data records for the special pieces that matches leave behind. Each call returns a
 * new record, and MatchBoardComponent::BuildBonus() has the game's factory build a piece from it.
 * A match may ask twice, if its first piece finds no cell.
 */
#include "match3/rules/matching/BonusFactories.h"

#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"

namespace Puzzle::Match3 {

std::shared_ptr<ICellObjectData> ColorLightningBonusFactory::Construct() const {
    return std::make_shared<ColorLightningCellObjectData>();
}

std::shared_ptr<ICellObjectData> ColorlessBombBonusFactory::Construct() const {
    return std::make_shared<ColorlessBombCellObjectData>();
}

std::shared_ptr<ICellObjectData> VerticalColorlessRocketBonusFactory::Construct() const {
    // This direction is all that sets the record apart from the one of the horizontal factory.
    return std::make_shared<ColorlessRocketCellObjectData>(ColorlessRocketCellObjectDirection::Vertical);
}

std::shared_ptr<ICellObjectData> HorizontalColorlessRocketBonusFactory::Construct() const {
    return std::make_shared<ColorlessRocketCellObjectData>(ColorlessRocketCellObjectDirection::Horizontal);
}

std::shared_ptr<ICellObjectData> ColorlessSeekerBonusFactory::Construct() const {
    return std::make_shared<ColorlessSeekerCellObjectData>();
}

} // namespace Puzzle::Match3
