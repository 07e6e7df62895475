#include "engine/content/Json.h"
#include "engine/drawing/PictureFile.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/text/Font.h"
#include "engine/text/TextLayout.h"
#include "fuzz/Fuzz.h"

using namespace Engine;

/// Reads what servers and other players send: archives, packed data, pictures, JSON, and names that are shown as text.
void Fuzz::Read(std::span<const std::uint8_t> file) {
    constexpr std::size_t maxBytes = 1 << 20;
    constexpr int maxSide = 256;
    const std::string bytes(file.begin(), file.end());
    if (const auto archive = Archive::Open(bytes))
        for (const std::string& name : archive->Names()) archive->Read(name, maxBytes);
    const auto unpacked = Unpack(bytes, maxBytes);
    if (ReadPicture(bytes, "", maxSide) || unpacked) return; // neither JSON nor text
    if (const auto json = Json::Parse(bytes)) {
        const auto reread = Json::Parse(json->ToText());
        Require(reread && *reread == *json, "what was read is written alike");
    }
    static const TextStyle style = [] {
        const auto font = Font::Load("content/fonts/Nunito-ExtraBold.ttf");
        font->SetFallback(Font::Load("content/fonts/Others.ttf"));
        return TextStyle{.font = font, .smallestSize = 20};
    }();
    TextLayout::Make(bytes, style, {0, 0, 300, 60});
}

/// Glyphs stay in memory once they were drawn.
std::size_t Fuzz::MaxMemoryFor(std::size_t size) { return 64'000'000 + 1000 * size; }
