#pragma once

#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "match3/tools/ToolWindow.h"

#include <map>
#include <optional>

namespace Engine {
class TextField;
}

namespace Puzzle::Match3 {

struct RulesSettings;

/// Config of the RulesWindow: which fields it shows for each kind of record, and under which headings.
class RulesForm final : public Engine::Config {
public:
    struct Row {
        std::string heading;
        std::string field, label; // empty label = name of the field
        std::vector<double> range;
        std::string record; // key in `records` of a field that is a record itself; else empty
        void Describe(Base::Fields& f) { FIELDS(f, heading, field, label, range, record); }
    };
    std::map<std::string, std::vector<Row>> records;

    void Describe(Base::Fields& f) override { FIELDS(f, records); }
};

/// Window with which designers tune the rules while they play. Running levels use the new values at once.
class RulesWindow final : public Engine::Component {
public:
    void Open(RulesSettings& rules);

private:
    struct Page {
        std::string title, record, path; // path: prefix of all fields, empty or with a dot at the end
    };

    void Draw();
    void DrawRow(const RulesForm::Row& row);
    void DrawChoices(const Base::ListType& list, void* field);
    void Save();

    std::optional<ToolWindow> window;
    std::shared_ptr<const RulesForm> form;
    RulesSettings* settings = nullptr;
    std::vector<Page> pages; // the last one is visible
    /// Text fields, with functions that return the current value of their setting as text.
    std::vector<std::pair<Engine::Ref<Engine::TextField>, std::function<std::string()>>> fields;
};

} // namespace Puzzle::Match3
