#include "match3/view/board/Fixtures.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/board/Border.h"

namespace Puzzle::Match3 {

void BorderObjectView::Skin::Describe(Base::Fields& f) { FIELDS(f, sprite, shadow, shadowRotate); }

void BorderObjectView::Describe(Base::Fields& f) { FIELDS(f, picture, shadow, horizontal, vertical); }

void BorderObjectView::OnInit() {
    ViewOf::OnInit();
    const Skin& skin = Observer().Owner()->Position().Align() == BorderAlign::Vertical ? vertical : horizontal;
    picture->sprite = skin.sprite;
    shadow->sprite = skin.shadow;
    shadow->Object().SetLocalEuler({0, 0, skin.shadowRotate});
    Object().SetLocalScale(Base::Vector3::One * Context().CellObjectScale);
}

} // namespace Puzzle::Match3
