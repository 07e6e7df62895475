#pragma once

#include "minigames/framework/data/DataWriter.h"

#include <memory>

namespace Engine {
class Texture;
}

namespace QuonMinigames {

/// A picture that a player has drawn, as it is stored: its colours, one after the other, and how opaque it is. Nothing
/// of it is lost.
class Image final : public IDataObject {
public:
    Image() = default;
    explicit Image(const Engine::Texture& picture);

    int Width() const { return width; }
    int Height() const { return height; }
    /// None when there is nothing in it.
    std::shared_ptr<Engine::Texture> GetTexture() const;

    void Read(DataReader& reader) override;
    void Write(DataWriter& writer) const override;

private:
    std::int32_t width = 0, height = 0;
    std::vector<std::uint8_t> colors; // all red, all green, all blue; each from left to right, column by column
    std::vector<std::uint8_t> alpha;  // row by row from below
};

} // namespace QuonMinigames
