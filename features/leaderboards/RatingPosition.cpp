/*
 * Shows the badge that belongs to a place, hides the others and writes the number on it if it has
 * a text.
 */
#include "features/leaderboards/RatingPosition.h"

#include "engine/text/Text.h"

namespace Dodi {

void RatingPositionVariantSelector::SelectForPosition(int position) {
    if (position < 1) return;
    const int leaders = static_cast<int>(leadersPlacements.size());
    // With three leader badges, place 3 gets the last of them and place 4 the common one.
    commonPlacement.PlacementView->SetActive(position > leaders);
    for (int i = 0; i < leaders; ++i)
        leadersPlacements[static_cast<std::size_t>(i)].PlacementView->SetActive(position == i + 1);
    const auto& chosen =
        position > leaders ? commonPlacement : leadersPlacements[static_cast<std::size_t>(position - 1)];
    if (chosen.PositionText) chosen.PositionText->SetText(std::to_string(position));
}

} // namespace Dodi
