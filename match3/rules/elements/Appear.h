#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class AppearCellObjectComponentData : public CellObjectComponentData<AppearCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Appear", Guid = "241283A8-B427-4666-AAFC-16C78FABF003";
};

/// Lets its owner appear on the screen some time after it was put on the board.
class IAppearCellObjectComponent : public CellObjectComponent<AppearCellObjectComponentData> {
public:
    mutable Base::Signal<const IAppearCellObjectComponent&> StartAppear;

    using CellObjectComponent::CellObjectComponent;

    /// Must be called before the owner is put on the board.
    void SetAppear(DeltaTime delay);
    bool IsNeedAppear() const { return isNeedAppear; }

    void Tick(DeltaTime dt) override;

private:
    Time startTime;
    bool isNeedAppear = false, isAppeared = false;
};

class AppearCellObjectComponentFeature
    : public CellObjectComponentFeature<AppearCellObjectComponentFeature, IAppearCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "F9546280-1B1E-4552-9F8F-D762FD2DE751";
};

} // namespace Puzzle::Match3
