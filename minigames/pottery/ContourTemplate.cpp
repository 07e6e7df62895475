#include "minigames/pottery/ContourTemplate.h"

#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "minigames/pottery/CylinderConstructorVariant.h"

namespace QuonMinigames::Potter {

namespace {

constexpr Base::Color Glow{1, 0.93f, 0.55f, 0.9f};
constexpr float ShowSeconds = 0.5f;

Engine::Tween FadeTo(Engine::MeshRenderer& body, float alpha, float seconds) {
    return Engine::Animate(
        body, [](Engine::MeshRenderer& b) { return b.OwnMaterial().Color("_Color").a; },
        [](Engine::MeshRenderer& b, float a) { b.OwnMaterial().SetColor("_Color", Glow.WithAlpha(a)); }, alpha,
        seconds);
}

} // namespace

void ContourTemplate::Show(const Contour& contour, const MinigameGameplaySettings& settings, float wallWidth) {
    TurningObjectParameters shape(settings, contour.height);
    const auto rows = contour.Rows(shape.Rows());
    for (int row = 1; row <= shape.Rows(); ++row) {
        shape.SetRadius(row, rows[std::size_t(row)] + wallWidth);
        shape.SetUnevenness(row, 0);
    }
    CylinderConstructorVariant constructor(settings, MeshType::Classic);
    constructor.shadowMesh = true;
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.mesh = std::make_shared<Engine::Mesh>();
    constructor.Generate(shape, *body.mesh);
    body.SetMaterial(std::make_shared<Engine::Material>("Outline"));
    body.SetOrder(5);
    body.OwnMaterial().SetColor("_Color", Glow.WithAlpha(0));
    FadeTo(body, Glow.a, ShowSeconds);
    Object().SetLocalScale({1, 0.2f, 1}); // it grows out of the wheel
    Engine::ScaleTo(Object(), Base::Vector3::One, ShowSeconds).SetEase(Engine::Ease::OutCubic);
}

void ContourTemplate::Close() {
    FadeTo(*Object().Get<Engine::MeshRenderer>(), 0, 0.3f).OnComplete([self = Engine::Ref(this)] {
        if (self) self->Object().Destroy();
    });
}

} // namespace QuonMinigames::Potter
