#include "minigames/painting/pendulum/Brush.h"

#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Color;
using Base::Vector2;
using Base::Vector3;

namespace {

/// Returns a corner at an offset from a point in the world, in texture coordinates of the canvas.
Engine::Vertex Corner(const Canvas& canvas, Vector3 point, Vector3 offset, Vector2 uv, float mask = 0.5f,
                      float width = 1) {
    return {canvas.Downscale(canvas.Object().WorldToLocal(point + offset)), uv, {mask, width, 1, 1}};
}

Vector3 Flat(Vector3 direction) { return Vector3(direction.x, 0, direction.z).Normalized(); }
Vector3 Perpendicular(Vector3 direction) { return {-direction.z, 0, direction.x}; }

} // namespace

void Brush::Describe(Base::Fields& f) {
    FIELDS(f, brushType, colorTexture, flowTexture, flowTextureLengthScale, flowMaterial, flowMeshProvider, blotBorders,
           colors, gradientTime, paintingLineWidth, paintingFlowSize, drawingTextureShader, alphaFunction, mixing,
           textureLengthScale, stretchingCoeff, blotsFrequency, particleTemplates, dropVfxTemplate, blotShadow);
}

DrawingBrush::DrawingBrush(const Brush& brush, const std::shared_ptr<Engine::Sprite>& tail)
    : brush(brush), material(brush.drawingTextureShader),
      textureSize(brush.colorTexture ? brush.colorTexture->pixelSize : Vector2(1, 1)) {
    material.SetTexture("_MainTex", brush.colorTexture ? CutOut(*brush.colorTexture) : nullptr);
    streamTexture = brush.flowTexture ? CutOut(*brush.flowTexture) : material.GetTexture("_MainTex");
    material.SetFloat("_AlphaFunction", brush.alphaFunction);
    material.SetFloat("_Mixing", brush.mixing);
    material.SetInt("_IsStroke", brush.brushType == Brush::TypeOfBrush::Solid);
    tailTexture = tail ? CutOut(*tail) : nullptr;
    if (!tailTexture) return;
    tailTexture->repeats = false;
    material.SetTexture("_TailMask", tailTexture);
}

void DrawingBrush::SetColors(Engine::Material& target, float emissionTime) const {
    const float t = emissionTime / brush.gradientTime;
    target.SetColor("_ChannelColorR", brush.colors.r.At(t));
    target.SetColor("_ChannelColorG", brush.colors.g.At(t));
    target.SetColor("_ChannelColorB", brush.colors.b.At(t));
}

void DrawingBrush::ShowFlow(Engine::Material& target, float emissionTime) const {
    target.SetTexture("_MainTex", streamTexture);
    SetColors(target, emissionTime);
}

float DrawingBrush::DeltaUVx(Vector3 a, Vector3 b) const {
    const float distance = Vector2(b.x - a.x, b.z - a.z).Length();
    return brush.textureLengthScale * 3 * Base::Mix(distance, 1.0f, brush.stretchingCoeff);
}

DrawingBrush::Part DrawingBrush::GetUVs(int blotIndex) const {
    const auto border = [&](int i) { return brush.blotBorders.at(std::size_t(i)) / textureSize.x; };
    return {blotIndex == 0 ? 0 : border(blotIndex - 1),
            std::size_t(blotIndex) == brush.blotBorders.size() ? 1 : border(blotIndex)};
}

void DrawingBrush::DrawSolid(Canvas& canvas, const End& from, const End& to, float emissionTime) {
    SetColors(material, emissionTime);
    material.SetInt("_HasTailMask", tailTexture && from.mask < to.mask);
    const auto corner = [&](const End& end, float sign) {
        return Corner(canvas, end.point, end.binormal * (sign * brush.paintingLineWidth),
                      {end.u, sign > 0 ? 1.0f : 0.0f}, end.mask, end.width);
    };
    canvas.Draw({corner(from, -1), corner(to, -1), corner(from, 1), corner(to, 1)}, material);
}

void DrawingBrush::DrawBlot(Canvas& canvas, Vector3 point, Vector3 direction, float emissionTime, int blotIndex) {
    SetColors(material, emissionTime);
    const auto [from, to] = GetUVs(blotIndex);
    const float length = (to - from) * textureSize.x / textureSize.y; // of the drop, relative to its width
    const Vector3 along = Flat(direction), a = along * (brush.paintingLineWidth * length),
                  b = Perpendicular(along) * brush.paintingLineWidth;
    canvas.Draw({Corner(canvas, point, -a - b, {from, 0}), Corner(canvas, point, a - b, {to, 0}),
                 Corner(canvas, point, b - a, {from, 1}), Corner(canvas, point, a + b, {to, 1})},
                material);
}

void BlotBrush::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, centerBlot, orbitBlots, frames, radiusByFrameCurve, blotsByFrameCurve,
           sizeBlotsMultiplierByFrameCurve, colors, blotBallColor, drawingMaterial, alphaFunction, mixing,
           colorShiftMin, colorShiftMax, size, ball, splashFXTemplate, splashFXSize, particlesColor);
}

const std::shared_ptr<Engine::Texture>& BlotTextures::For(const std::shared_ptr<Engine::Sprite>& sprite) {
    const auto [entry, isNew] = textures.try_emplace(sprite.get());
    if (isNew && sprite) entry->second = CutOut(*sprite);
    return entry->second;
}

Splash::Splash(const BlotBrush& brush, std::vector<Canvas*> canvases, Vector3 centerPoint)
    : brush(brush), canvases(std::move(canvases)), centerPoint(centerPoint),
      material(brush.drawingMaterial ? *brush.drawingMaterial : Engine::Material("Paint")) {
    material.SetFloat("_AlphaFunction", brush.alphaFunction);
    material.SetFloat("_Mixing", brush.mixing);
}

bool Splash::Draw(Base::Random& random, BlotTextures& blotTextures) {
    const bool isFirst = frame < 0;
    ++frame;
    if (isFirst) {
        const float shift = random.Float(brush.colorShiftMin, brush.colorShiftMax);
        const auto shifted = [&](const Base::Gradient& gradient) {
            return gradient.At(0) + Color{shift, shift, shift, 0};
        };
        material.SetColor("_ChannelColorR", shifted(brush.colors.r));
        material.SetColor("_ChannelColorG", shifted(brush.colors.g));
        material.SetColor("_ChannelColorB", shifted(brush.colors.b));
        Draw(brush.centerBlot, centerPoint, 1, random.Fraction(), blotTextures);
    }
    const float t = float(frame) / float(std::max(brush.frames, 1));
    const int count = Base::Truncate(std::ceil(brush.blotsByFrameCurve.At(t)));
    for (int i = 0; i < count && !brush.orbitBlots.empty(); ++i) {
        const float angle = random.Float(0, 2 * Base::Pi), radius = brush.radiusByFrameCurve.At(t);
        const BlotBrush::Blot& blot = brush.orbitBlots[std::size_t(random.Integer(0, int(brush.orbitBlots.size())))];
        Draw(blot, centerPoint + Vector3(std::cos(angle), 0, std::sin(angle)) * radius,
             brush.sizeBlotsMultiplierByFrameCurve.At(t), random.Fraction(), blotTextures);
    }
    return frame < brush.frames;
}

void Splash::Draw(const BlotBrush::Blot& blot, Vector3 point, float size, float turns, BlotTextures& blotTextures) {
    material.SetTexture("_MainTex", blotTextures.For(blot.BlotTexture));
    const float half = blot.SizeMultiplier * size * 2, angle = turns * 2 * Base::Pi;
    const Vector3 a = Vector3(std::cos(angle), 0, std::sin(angle)) * half, b = Perpendicular(a);
    for (Canvas* canvas : canvases)
        canvas->Draw({Corner(*canvas, point, -a - b, {0, 0}), Corner(*canvas, point, a - b, {1, 0}),
                      Corner(*canvas, point, b - a, {0, 1}), Corner(*canvas, point, a + b, {1, 1})},
                     material);
}

} // namespace QuonMinigames::Pendulum
