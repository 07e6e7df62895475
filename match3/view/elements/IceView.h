#pragma once

#include "match3/view/board/Inaction.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// Ice moves as the piece in it does, and now and then one of them glints.
class IceView final : public StateBasedCellObjectView, public IInactionListener {
public:
    bool CanSelect() const override;
    void Activate() override;
    bool SmartDestroy() override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void OnChangedCell() override;

private:
    void StopGlinting();

    Engine::Ref<Engine::SceneObject> glint;

    bool followsPiece = false;
};

} // namespace Puzzle::Match3
