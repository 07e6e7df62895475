#include "match3/rules/matching/BonusFactories.h"

#include "match3/rules/composition/FeatureTable.h"

namespace Puzzle::Match3 {

namespace {

/// Null as long as nothing here includes the header of the piece.
template <class Piece, class SetUp = void (*)(Piece&)>
std::shared_ptr<ICellObjectData> Make(const SetUp& setUp = [](Piece&) {}) {
    if constexpr (IsWritten<Piece>) {
        auto piece = std::make_shared<Piece>();
        setUp(*piece);
        return piece;
    } else {
        return nullptr;
    }
}

} // namespace

std::shared_ptr<ICellObjectData> ColorLightningBonusFactory::Construct() const {
    return Make<class ColorLightningCellObjectData>();
}

std::shared_ptr<ICellObjectData> ColorlessBombBonusFactory::Construct() const {
    return Make<class ColorlessBombCellObjectData>();
}

std::shared_ptr<ICellObjectData> VerticalColorlessRocketBonusFactory::Construct() const {
    return Make<class ColorlessRocketCellObjectData>(
        [](auto& rocket) { rocket.Direction = decltype(rocket.Direction)::Vertical; });
}

std::shared_ptr<ICellObjectData> HorizontalColorlessRocketBonusFactory::Construct() const {
    return Make<class ColorlessRocketCellObjectData>(
        [](auto& rocket) { rocket.Direction = decltype(rocket.Direction)::Horizontal; });
}

std::shared_ptr<ICellObjectData> ColorlessSeekerBonusFactory::Construct() const {
    return Make<class ColorlessSeekerCellObjectData>();
}

} // namespace Puzzle::Match3
