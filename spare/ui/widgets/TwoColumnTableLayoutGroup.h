#pragma once

#include "engine/ui/LayoutGroup.h"

namespace Dodi {

/// For screens with tables: children stand in two columns about the middle, each as large as it is. A last one without
/// a neighbour may stand between the columns.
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
    std::int32_t columnsCount = 2; // only by this are the rows counted that stand about the middle
};

} // namespace Dodi
