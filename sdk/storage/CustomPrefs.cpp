#include "sdk/storage/CustomPrefs.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Preferences.h"

#include <cstdio>

namespace Modules::General {

using Base::FieldKind;

namespace {

const Base::NumberType& Number(const Base::FieldType& type) { return static_cast<const Base::NumberType&>(type); }

} // namespace

void CustomPrefs::Read(std::string_view key, const Base::FieldType& type, void* value, void* fresh) {
    const Engine::Preferences& preferences = Engine::App().preferences;
    if (!preferences.Has(key)) return;
    switch (type.kind) {
    case FieldKind::Bool:
        return Number(type).SetInteger(value, preferences.GetInteger(key, Number(type).Integer(value)) == 1);
    case FieldKind::Integer:
        return Number(type).SetInteger(value, preferences.GetInteger(key, Number(type).Integer(value)));
    case FieldKind::Real:
        if (&type == &Base::fieldType<float>)
            return Number(type).SetReal(value, preferences.GetFloat(key, *static_cast<float*>(value)));
        return Number(type).SetReal(
            value, Base::ParseNumber<double>(preferences.GetText(key)).value_or(Number(type).Real(value)));
    case FieldKind::Text: {
        auto& text = *static_cast<std::string*>(value);
        text = preferences.GetText(key, text);
        return;
    }
    case FieldKind::Date:
        if (const auto binary = Base::ParseNumber<std::int64_t>(preferences.GetText(key)))
            if (const auto date = Base::DateTime::FromBinary(*binary)) *static_cast<Base::DateTime*>(value) = *date;
        return;
    default: break;
    }
    const std::string text = preferences.GetText(key);
    if (text.empty()) return;
    auto json = Engine::Json::Parse(text);
    const auto read = json ? Engine::ReadJson(*json, type, fresh) : Base::Result<>(json.GetError());
    if (!read) Engine::Log::Error("A preference cannot be read: " + read.GetError().Within(std::string(key)).ToText());
    // If only some fields of a record are damaged, the others are still used.
    const bool isUsable = json && json->IsObject() && type.kind == FieldKind::Record &&
                          static_cast<const Base::RecordType&>(type).Check(fresh);
    if (read || isUsable) type.Copy(fresh, value);
}

void CustomPrefs::Write(std::string_view key, const Base::FieldType& type, const void* value, bool isSaveImmediately) {
    Engine::Preferences& preferences = Engine::App().preferences;
    switch (type.kind) {
    case FieldKind::Bool:
    case FieldKind::Integer: preferences.SetInteger(key, Number(type).Integer(value)); break;
    case FieldKind::Real:
        if (&type == &Base::fieldType<float>) {
            preferences.SetFloat(key, *static_cast<const float*>(value));
        } else {
            char text[32];
            std::snprintf(text, sizeof text, "%.17g", Number(type).Real(value));
            preferences.SetText(key, text);
        }
        break;
    case FieldKind::Text: preferences.SetText(key, *static_cast<const std::string*>(value)); break;
    case FieldKind::Date:
        preferences.SetText(key, std::to_string(static_cast<const Base::DateTime*>(value)->ToBinary()));
        break;
    default:
        const Engine::Json json = Engine::WriteJson(type, value);
        preferences.SetText(key, json.IsNone() ? "" : json.ToText()); // no JSON: read as the default value
    }
    if (isSaveImmediately) preferences.Save();
}

} // namespace Modules::General
