#pragma once

#include "minigames/framework/data/DataWriter.h"

#include <array>

namespace Engine {
class Texture;
}

namespace QuonMinigames::ImageCompression {

/// Of a colour, row by row from the bottom up.
using Plane = std::vector<std::uint8_t>;
using Planes = std::array<Plane, 3>;

/// A drawn picture to be kept: its colours and its alpha apart from each other, to be used or to be stored.
class Image final : public DataWorking::IDataObject {
public:
    enum class State : std::uint8_t { Unknown, ReadyUnpacked, Packed };

    Image() = default;
    /// Also of one that was drawn into.
    explicit Image(const Engine::Texture& picture);

    State CurrentState() const;
    std::size_t PackedDataSize() const { return packedData.size() + packedAlphaData.size(); }
    /// Nothing is lost on either way.
    void Compress();
    void Decompress();
    std::shared_ptr<Engine::Texture> GetTexture() const;
    /// A texture so many times smaller than this picture.
    std::shared_ptr<Engine::Texture> GetDownscaled(const Engine::Texture& texture, int downScale) const;

    /// Only what is packed.
    void Read(DataWorking::DataReader& reader) override;
    void Write(DataWorking::DataWriter& writer) const override;

private:
    int width = 0, height = 0;
    Planes data;
    Plane alphaData;
    std::vector<std::uint8_t> packedData, packedAlphaData;
};

/// A much shorter form of three colours, which loses a little of them: waves of six sizes instead of pixels, in whole
/// steps. Both sides have to be multiples of 64.
std::vector<std::uint8_t> Compress(const Planes& rgb, int width, int height);
/// Throws std::out_of_range when it ends too soon.
Planes Decompress(const std::vector<std::uint8_t>& compressed, int width, int height);

} // namespace QuonMinigames::ImageCompression
