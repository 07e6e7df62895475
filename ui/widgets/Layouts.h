#pragma once

#include "base/Curve.h"
#include "engine/ui/LayoutGroup.h"

namespace Dodi {

/// Layout that places children like the words of a text: those that don't fit begin a new row.
class FlowLayoutGroupUI final : public Engine::LayoutGroup {
public:
    void MeasureWidth() override;
    void PlaceHorizontally() override { PlaceRows(Engine::Axis::Horizontal); }
    void MeasureHeight() override;
    void PlaceVertically() override { PlaceRows(Engine::Axis::Vertical); }

    void Describe(Base::Fields& f) override;

private:
    struct Row {
        std::vector<Engine::RectTransform*> children;
        float width = 0, height = 0;
    };
    float AvailableWidth() const;
    float WidthOf(const Engine::RectTransform& child) const;
    std::vector<Row> Rows() const;
    float HeightOf(const std::vector<Row>& rows) const;
    void PlaceRows(Engine::Axis axis);
    void PlaceWidths(const Row& row);

    float spacing = 0;
    bool childForceExpandWidth = false, childForceExpandHeight = false;
};

/// Points on an arc between two places.
class CurvePositionPlace final : public Engine::Component {
public:
    /// `time` goes from 0 to 1.
    Base::Vector3 GetPositionAtTime(float time) const;
    /// Returns points at even distances, with both ends.
    std::vector<Base::Vector3> CurvePoints(int pointCount) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> startPoint, endPoint;
    Base::Curve rewardPlacementCurve; // fraction of the height, by time
};

} // namespace Dodi
