/*
 * Turns JSON values into bytes and back, with text as the step between: BSON is made from the text
 * form and unpacked to it again before parsing.
 */
#include "sdk/storage/DataFormat.h"

#include "engine/content/Json.h"

#include <nlohmann/json.hpp>

namespace Modules::Vorrel {

using Library = nlohmann::ordered_json;

std::string Serialize(const Engine::Json& data, DataFormat format) {
    std::string bytes = data.ToText();
    if (format == DataFormat::Bson) {
        const auto document = Library::parse(bytes);
        // to_bson appends to the string, so the text has to go first.
        bytes.clear();
        Library::to_bson(document, bytes);
    }
    return bytes;
}

Base::Result<Engine::Json> Deserialize(std::string_view bytes, DataFormat format) {
    std::string unpacked;
    if (format == DataFormat::Bson) {
        const auto document = Library::from_bson(bytes, true, false);
        if (document.is_discarded()) return Base::Error{"This is no BSON document", ""};
        // `unpacked` owns the text that the view `bytes` points to from here on. With `replace`,
        // invalid UTF-8 does not make dump throw.
        bytes = unpacked = document.dump(-1, ' ', false, Library::error_handler_t::replace);
    }
    auto data = Engine::Json::Parse(bytes);
    if (data && !data->IsObject()) return Base::Error{"This is no JSON object", ""};
    return data;
}

} // namespace Modules::Vorrel
