#include "match3/view/elements/ScrollBottleView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/elements/PuzzlePieceView.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

void ScrollBottleView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, puzzlePiece, deathAudioDelay);
}

void ScrollBottleView::OnInit() {
    StateBasedCellObjectView::OnInit();
    puzzlePiece->Object().SetActive(false);
    events += Observer().Died.Subscribe([this] {
        ActionScheduler.AddAction("lateSound", DeltaTime(static_cast<int>(deathAudioDelay * 1000)),
                                  [this] { PlayOwn("Collect"); });
    });
    events += Collecting().OnCollectBefore.Subscribe([this](Engine::SceneObject& target) {
        const auto* piece = target.GetBelow<PuzzlePieceView>(Engine::Inactive::Too);
        if (!piece) return;
        puzzlePiece->CopySetup(*piece);
        events += Collecting().OnCollectAfter.Subscribe([this] { puzzlePiece->Object().SetActive(true); });
    });
}

} // namespace Puzzle::Match3
