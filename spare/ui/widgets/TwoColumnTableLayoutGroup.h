#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Dodi {

/// Table with two columns on both sides of the middle. Children keep their sizes. A last child without a neighbour can
/// stand in the middle.
class TwoColumnTableLayoutGroup final : public Engine::LayoutGroup {
public:
    void PlaceHorizontally() override;
    void PlaceVertically() override;

    void Describe(Base::Fields& f) override {
        FIELDS(f, cellHeight, horizontalSpacing, verticalSpacing, isLastSingleElementCentered, columnsCount);
    }

private:
    float cellHeight = 0, horizontalSpacing = 0, verticalSpacing = 0;
    bool isLastSingleElementCentered = true;
    std::int32_t columnsCount = 2; // only used for calculating the number of rows
};

} // namespace Dodi
