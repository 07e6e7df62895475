/*
 * Draws one variant of an SVG in which some elements offer alternatives. GLib's parser calls
 * Begin, AddText and End, which build a tree of elements on a shared stack. Choices then writes
 * the tree back as text, with just one child of each element that has the attribute "data-one-of".
 * The number of the variant decides which child that is.
 */
#include "tools/content/Variants.h"

#include "base/Random.h"

#include <glib.h>
#include <memory>
#include <numeric>
#include <vector>

namespace ContentBuild {

namespace {

struct Element {
    // The name is kept as it was read, while attributes and text are already escaped. All text of
    // an element is joined, so text between children is written in front of them.
    std::string name, attributes, text;
    bool isChoice = false;
    std::vector<Element> children = {};
};

std::string Escape(const char* text, gssize length) {
    // The parser delivers texts with their entities resolved, so "&amp;" arrives as "&" and must
    // be escaped again. GLib allocates the result, hence g_free.
    const std::unique_ptr<char, void (*)(void*)> escaped(g_markup_escape_text(text, length), g_free);
    return escaped.get();
}

/// Elements that are still open; the last one is the innermost.
using Open = std::vector<Element>;

void Begin(GMarkupParseContext*, const char* name, const char** names, const char** values, void* open, GError**) {
    Element element{name, "", ""};
    // Names and values are parallel arrays, and a null pointer ends the names.
    for (; *names; ++names, ++values) {
        element.attributes += std::string(" ") + *names + "=\"" + Escape(*values, -1) + '"';
        element.isChoice |= std::string_view(*names) == "data-one-of";
    }
    static_cast<Open*>(open)->push_back(std::move(element));
}

void AddText(GMarkupParseContext*, const char* text, gsize length, void* open, GError**) {
    static_cast<Open*>(open)->back().text += Escape(text, static_cast<gssize>(length));
}

void End(GMarkupParseContext*, const char*, void* open, GError**) {
    auto& elements = *static_cast<Open*>(open);
    // The element is moved out before it is popped; only then is its parent the last one on the
    // stack. The outermost element needs the extra parent that DrawVariant puts there.
    Element closed = std::move(elements.back());
    elements.pop_back();
    elements.back().children.push_back(std::move(closed));
}

class Choices {
public:
    explicit Choices(unsigned number) : number(number) {}

    void Write(const Element& element, std::string& svg) {
        svg += '<' + element.name + element.attributes + '>' + element.text;
        // A choice without children is written like any other element, since Choose would divide
        // by a count of 0.
        if (element.isChoice && !element.children.empty())
            Write(element.children[Choose(element.children.size())], svg);
        else
            for (const Element& child : element.children) Write(child, svg);
        svg += "</" + element.name + '>';
    }

private:
    /// Shuffles the children anew for each round and each choice, so that the combinations change.
    std::size_t Choose(std::size_t count) {
        std::vector<std::size_t> order(count);
        std::iota(order.begin(), order.end(), 0);
        // With 3 children, numbers 0 to 2 are one round: the first choice shuffles them alike and
        // gives each number a different child. Numbers 3 to 5 shuffle anew. The counter gives
        // further choices in the same drawing other seeds.
        Base::Random(number / count * 1000 + choiceCount++).Shuffle(order);
        return order[number % count];
    }

    unsigned number, choiceCount = 0;
};

} // namespace

std::string DrawVariant(const std::string& svg, unsigned number) {
    Open open(1); // parent of the outermost element
    // Without a handler for them, comments and processing instructions don't get into the variant.
    constexpr GMarkupParser parser{Begin, End, AddText, nullptr, nullptr};
    const std::unique_ptr<GMarkupParseContext, void (*)(GMarkupParseContext*)> context(
        g_markup_parse_context_new(&parser, {}, &open, nullptr), g_markup_parse_context_free);
    if (!g_markup_parse_context_parse(context.get(), svg.data(), static_cast<gssize>(svg.size()), nullptr) ||
        !g_markup_parse_context_end_parse(context.get(), nullptr))
        return svg; // the renderer reports what is wrong
    std::string variant;
    // Starts at the child of the extra parent, which itself is never written.
    Choices(number).Write(open.front().children.front(), variant);
    return variant;
}

} // namespace ContentBuild
