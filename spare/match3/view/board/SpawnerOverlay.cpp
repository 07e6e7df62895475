/*
 * Covers chosen cells of a board with quads that show the matching part of the background picture.
 * Created() makes an empty mesh, and Generate() places the object, fills the mesh and maps the
 * picture onto it. SetSpawners() and SetGridTransform() must come before Generate(), which reads
 * the grid and the position of the board. RecalculateUV() keeps the vertices and rewrites just
 * their texture coordinates.
 */
#include "spare/match3/view/board/SpawnerOverlay.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshBuilder.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "match3/view/board/MainCamera.h"

namespace Puzzle::Match3 {

void SpawnerOverlay::Describe(Base::Fields& f) {
    FIELDS(f, bg, baseSize, referenceOrtho, ppu, enableRatioUvScale, overrideUvOffset, uvOffsetAnchor, uvOffset);
}

void SpawnerOverlay::Created() {
    renderer = &Object().GetOrAdd<Engine::MeshRenderer>();
    renderer->mesh = std::make_shared<Engine::Mesh>();
}

void SpawnerOverlay::SetSpawners(Grid newGrid) {
    holes = std::move(newGrid);
    // The height comes from the first column, so the columns must be equally long. 3 columns of 5
    // cells give {3, 5}.
    fieldSize = {float(holes.size()), float(holes.empty() ? 0 : holes.front().size())};
}

void SpawnerOverlay::SetParent(Engine::SceneObject& parent) { Object().SetParent(&parent, Engine::Keep::World); }
void SpawnerOverlay::Show() { renderer->SetEnabled(true); }
void SpawnerOverlay::Hide() { renderer->SetEnabled(false); }

void SpawnerOverlay::Generate() {
    Object().SetPosition(gridTransform->Position() + Base::Vector3(0, 1));
    ratioUvScale = {1, baseSize.y / baseSize.x};
    const auto material = std::make_shared<Engine::Material>("Picture");
    if (bg && bg->GetSprite()) material->SetTexture("_MainTex", bg->GetSprite()->texture);
    renderer->SetMaterial(material);

    // The vertices must exist before UpdateTextureCoordinates() walks over them, and the object
    // must already be in place, because CalculateUvTransform() measures its distance from the
    // background.
    BuildMesh();
    CalculateUvTransform();
    UpdateTextureCoordinates(10);
}

void SpawnerOverlay::BuildMesh() const {
    Engine::MeshBuilder builder(*renderer->mesh);
    for (std::size_t x = 0; x < holes.size(); ++x)
        for (std::size_t y = 0; y < holes[x].size(); ++y) {
            if (!holes[x][y]) continue;
            // Centres the field on the object's origin: in a field of 8 by 10, cell (0, 0) starts
            // at (-4, -5).
            const Base::Vector2 corner = Base::Vector2(float(x), float(y)) - fieldSize / 2;
            builder.AddNet(2, 2, [&](int right, int up) {
                return Engine::Mesh::Vertex{corner + Base::Vector2(float(right), float(up)), {0, 0, -1}, {}, {}};
            });
        }
}

void SpawnerOverlay::RecalculateUV() {
    CalculateUvTransform();
    UpdateTextureCoordinates(MainCamera::Instance()->Camera().orthographicSize);
}

void SpawnerOverlay::CalculateUvTransform() {
    const MainCamera& main = *MainCamera::Instance();
    const float canvasHeight = main.CanvasBackground()->Object().Rectangle()->Height();
    const float scaledWidth = baseSize.y / canvasHeight * baseSize.x;
    // With the template's defaults, a canvas 2048 high and a camera at referenceOrtho, this is
    // 1152 / (100 * 8) = 1.44, so 8 cells span 1 / 1.44 of the picture's width.
    currentUvScale.x = scaledWidth / (referenceOrtho / main.Camera().orthographicSize * ppu * fieldSize.x);
    currentUvScale.y = fieldSize.x / fieldSize.y * currentUvScale.x;
    // An override keeps the template's uvOffset, but the scale above still follows the camera.
    if (overrideUvOffset) return;
    const Base::Vector3 offset = Object().Position() - (bg ? bg->Object().Position() : Base::Vector3());
    uvOffset.x = baseSize.x / scaledWidth * offset.x * 0.5f * ratioUvScale.y;
    uvOffset.y = baseSize.y / (scaledWidth * ratioUvScale.y) * offset.y * 0.5f;
}

void SpawnerOverlay::UpdateTextureCoordinates(float offsetDivisor) {
    const Base::Vector2 scale = enableRatioUvScale ? currentUvScale * ratioUvScale : currentUvScale;
    // Turns a centred position into a share of the field from 0 to 1, then shrinks it around the
    // anchor. With 8 cells, anchor 0.5 and scale 1.44, position -4 gives 0.5 - 0.5 / 1.44, about
    // 0.15.
    const auto coordinate = [](float position, float cells, float anchor, float scale) {
        return anchor + (position / cells + 0.5f - anchor) / scale;
    };
    for (auto& corner : renderer->mesh->ChangeVertices())
        corner.uv = uvOffset / offsetDivisor +
                    Base::Vector2(coordinate(corner.position.x, fieldSize.x, uvOffsetAnchor.x, scale.x),
                                  coordinate(corner.position.y, fieldSize.y, uvOffsetAnchor.y, scale.y));
}

} // namespace Puzzle::Match3
