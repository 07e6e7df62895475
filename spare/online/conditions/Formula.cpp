/*
 * Compiles the text of a formula into one expression tree per statement, and evaluates the trees
 * with the values of a player. Parse cuts the text into statements, and each expression passes
 * through RemoveBlanks, Tokenize and Parser in this order. IsTrue runs the statements from first
 * to last and stores each result under its name, so that later ones can read it. Types exist
 * twice: nodes have the type that is known from the text alone, values the one that they really
 * have, and EvaluateBinary uses both. Mistakes in the text are returned as errors by Parse, while
 * evaluation has no way to report one.
 */
#include "spare/online/conditions/Formula.h"

#include "base/EnumNames.h"
#include "base/Numbers.h"
#include "base/Text.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace ZephOnline {

using Base::DateTime;
using Type = Formula::Type;

namespace {

// The order matters: IsUnary accepts the range from Abs to Not, and IsBinary everything from
// Multiply on. A new operator must stand in its group, and needs a case in PriorityOf unless it
// should bind like a comparison.
enum class Token {
    BracketOpen,
    BracketClose,
    Variable,
    Number,
    String,
    Date,
    True,
    False,
    // unary operators
    Abs,
    Round,
    Floor,
    Ceil,
    Not,
    // binary operators
    Multiply,
    Divide,
    Power,
    Mod,
    Plus,
    Minus,
    Above,
    AboveOrEquals,
    Below,
    BelowOrEquals,
    Equals,
    NotEquals,
    Or,
    And,
};

struct Part {
    Token token;
    std::string text;
};

bool IsUnary(Token token) { return token >= Token::Abs && token <= Token::Not; }
bool IsBinary(Token token) { return token >= Token::Multiply; }

/// Lower values bind tighter.
int PriorityOf(Token token) {
    // The order differs from that of C++. Power is looser than Multiply, so 2*3^2 is (2*3)^2 = 36.
    // Comparisons are looser than And and Or, so a>1&b>2 is read as (a>(1&b))>2, and authors have
    // to write (a>1)&(b>2).
    switch (token) {
    case Token::Multiply:
    case Token::Divide:
    case Token::Mod: return 0;
    case Token::Power: return 1;
    case Token::Plus:
    case Token::Minus: return 3;
    case Token::And: return 4;
    case Token::Or: return 5;
    case Token::Equals:
    case Token::NotEquals: return 7;
    default: return 6;
    }
}
constexpr int LoosestPriority = 7;

// Per expression. A chain such as a+b+c becomes ((a+b)+c), one level deeper with each operator,
// and Evaluate calls itself for each level. This limit therefore bounds the stack that evaluation
// needs.
constexpr std::size_t MaxTokens = 1000;
// Each bracket adds a round of Expression, Operand and Element calls to the stack of the parser.
constexpr int MaxNesting = 256; // of brackets

/// A value, converted to each of the types.
struct Value {
    // The type that the value was made from. It stays Unknown for items of a type that isn't
    // supported.
    Type type = Type::Unknown;
    std::int64_t integer = 0;
    float real = 0;
    std::string text;
    bool boolean = false;
    DateTime date = DateTime(0, Base::DateKind::Utc);

    // Only positive numbers count as true, so -1 is false.
    static Value Of(std::int64_t v) { return {Type::Int, v, static_cast<float>(v), std::to_string(v), v > 0}; }
    // The integer loses the fraction but the boolean doesn't: 0.5 has the integer 0 and is true.
    static Value Of(float v) { return {Type::Float, Base::Truncate<std::int64_t>(v), v, Base::ToText(v), v > 0}; }
    // Digits in a text aren't read as a number: '12' has the integer 1, like any other text that
    // isn't empty, and '' has 0.
    static Value Of(const std::string& v) { return {Type::String, !v.empty(), float(!v.empty()), v, !v.empty()}; }
    static Value Of(bool v) { return {Type::Bool, v, float(v), v ? "True" : "False", v}; }
    static Value Of(DateTime v) {
        // As a number, a date is its count of whole seconds. This lets dates be compared with
        // integers.
        const std::int64_t seconds = v.Ticks() / Base::TimeSpan::TicksPerSecond;
        return {Type::DateTime, seconds, static_cast<float>(seconds), v.ToText(), v.Ticks() != 0, v};
    }
    static Value Of(const DataItem* item) {
        // A missing value becomes the integer 0 with the text "0", so it equals 0 but not ''. The
        // cast selects the overload, since a plain 0 would be ambiguous.
        if (!item) return Of(std::int64_t(0));
        const std::string& type = item->Type;
        if (type == "System.Int32" || type == "System.Int64") return Of(item->AsInt());
        if (type == "System.Single") return Of(item->AsFloat());
        if (type == "System.Boolean") return Of(item->AsBool());
        if (type == "System.String") return Of(item->Value);
        if (type == "System.DateTime") return Of(item->AsDateTime());
        return Value();
    }
};

} // namespace

struct Formula::Node {
    Token token;
    // Results of earlier statements are read by name too, and are therefore also Unknown here,
    // whatever type they were declared with.
    Type type = Type::Unknown; // Unknown for values of the player
    Value constant;
    std::string name;
    // None for constants and variables, one for unary operators, two for binary ones. Evaluate
    // tells the cases apart by this count.
    std::vector<Node> children;

    Value Evaluate(const ConditionInput& input) const;

private:
    Value EvaluateUnary(const Value& value) const;
    Value EvaluateBinary(const Value& left, const Value& right) const;
};

// --- parsing

namespace {

constexpr std::string_view Digits = "0123456789", Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

bool IsIn(std::string_view characters, char c) { return characters.find(c) != characters.npos; }
bool IsNameCharacter(char c) { return IsIn(Digits, c) || IsIn(Letters, c); }

/// Splits a text into statements, and removes characters that have no meaning. Ignores everything after the last
/// semicolon. Replaces commas by points, double quotes by single ones, and && and || by & and |.
std::vector<std::string> Split(const std::string& text) {
    std::vector<std::string> statements;
    std::string statement;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == ';') {
            // A statement is stored only when its semicolon is reached, so `return true` without
            // one is not found by Parse. A statement of blanks becomes an empty text, which Parse
            // refuses if it stands before the result.
            if (!statement.empty()) statements.push_back(Base::Trim(statement));
            statement.clear();
        } else if (c == ',') {
            // Makes 1,5 the number 1.5. Quotes aren't considered in this loop, so commas within
            // strings change as well, and a semicolon in a string ends the statement.
            statement += '.';
        } else if (c == '"') {
            statement += '\'';
        } else if (IsNameCharacter(c) || IsIn("*/%^|&!+-=<>_.' ()", c)) {
            statement += c;
            // Skips the second character of a pair, so that the tokenizer has to know only the
            // single form.
            if ((c == '|' || c == '&') && i + 1 < text.size() && text[i + 1] == c) ++i;
        }
    }
    return statements;
}

/// Removes the blanks outside of quotes. Returns an error if a quote or a bracket has no counterpart.
Base::Result<std::string> RemoveBlanks(std::string_view text) {
    std::string result;
    bool isQuoted = false;
    int openBrackets = 0;
    for (const char c : text) {
        if (c == '\'') isQuoted = !isQuoted;
        // Words that only a blank separates grow together: `not a` becomes the variable nota.
        // Operators that are words therefore need a bracket, as in not(a).
        if (c != ' ' || isQuoted) result += c;
        // Only the totals are compared here. A text like )( passes, and is refused by the parser.
        // Brackets within strings don't count.
        if (!isQuoted) openBrackets += (c == '(') - (c == ')');
    }
    if (isQuoted) return Base::Error{"Odd quotes count", ""};
    if (openBrackets != 0) return Base::Error{"Incorrect brackets count", ""};
    return result;
}

/// Reads "2025Y12M31D18h30m5s". Returns nothing if the text has another format, and an empty date if there is no such
/// date.
std::optional<std::optional<DateTime>> ReadDate(std::string_view text) {
    constexpr std::string_view units = "YMDhms";
    // In the order of `units`. Parts that the text leaves out keep these values, so 2025Y3M is
    // 2025-03-01T00:00:00Z.
    std::array<int, units.size()> values{0, 1, 1, 0, 0, 0};
    bool isInRange = true;
    if (text.empty()) return {};
    while (!text.empty()) {
        const auto digits = std::min(text.find_first_not_of(Digits), text.size());
        const auto end = std::min(text.find_first_not_of(units, digits), text.size());
        // Each group needs digits and then a unit, and the next group has to start with a digit.
        // Plain numbers such as 10 have no unit and leave here, so that Tokenize reads them as
        // numbers.
        if (digits == 0 || end == digits || (end < text.size() && !IsIn(Digits, text[end]))) return {};
        const auto value = Base::ParseNumber<int>(text.substr(0, digits));
        isInRange &= value.has_value();
        values[units.find(text[digits])] = value.value_or(0);
        text.remove_prefix(end);
    }
    // Digits that don't fit into an int are still in the format of a date. The outer optional is
    // filled and the inner one empty, which Tokenize reports as an error.
    if (!isInRange) return std::optional<DateTime>();
    return DateTime::FromText(Base::Format("{0:D4}-{1:D2}-{2:D2}T{3:D2}:{4:D2}:{5:D2}Z", values[0], values[1],
                                           values[2], values[3], values[4], values[5]));
}

struct Symbol {
    std::string_view text;
    Token token;
};
// Compared without regard to case and only with whole words, so a variable can't be called Round,
// but can be called rounds.
constexpr Symbol Words[] = {{"true", Token::True},   {"false", Token::False}, {"round", Token::Round},
                            {"floor", Token::Floor}, {"ceil", Token::Ceil},   {"abs", Token::Abs},
                            {"not", Token::Not}};
// The first match wins, so longer symbols have to stand before their own beginnings: with > before
// >=, the text >= would leave a single = that matches nothing.
constexpr Symbol Symbols[] = {{"(", Token::BracketOpen},
                              {")", Token::BracketClose},
                              {"*", Token::Multiply},
                              {"/", Token::Divide},
                              {"%", Token::Mod},
                              {"^", Token::Power},
                              {"+", Token::Plus},
                              {"-", Token::Minus},
                              {"==", Token::Equals},
                              {"!=", Token::NotEquals},
                              {">=", Token::AboveOrEquals},
                              {">", Token::Above},
                              {"<=", Token::BelowOrEquals},
                              {"<", Token::Below},
                              {"|", Token::Or},
                              {"&", Token::And},
                              {"!", Token::Not}};

/// Splits an expression into tokens.
Base::Result<std::vector<Part>> Tokenize(std::string_view text) {
    std::vector<Part> parts;
    const auto take = [&](Token token, std::size_t length) {
        parts.push_back({token, std::string(text.substr(0, length))});
        text.remove_prefix(length);
    };
    while (!text.empty()) {
        const char first = text.front();
        // Empty if the text starts with a quote, a point or a symbol. ReadDate returns nothing for
        // it.
        const std::string_view word(text.begin(), std::ranges::find_if_not(text, IsNameCharacter));
        if (first == '\'') {
            text.remove_prefix(1);
            const auto end = text.find('\'');
            if (end == text.npos) return Base::Error{"Odd quotes count", ""};
            // The token holds the text between the quotes, and the closing quote is removed
            // afterwards. An empty string gives an empty token.
            take(Token::String, end);
            text.remove_prefix(1);
        } else if (IsIn(Letters, first)) {
            const auto found =
                std::ranges::find_if(Words, [&](auto& w) { return Base::EqualIgnoringCase(w.text, word); });
            take(found == std::end(Words) ? Token::Variable : found->token, word.size());
        } else if (const auto date = ReadDate(word)) {
            // Has to come before numbers, or 2025Y would be split into the number 2025 and the
            // variable Y.
            if (!*date) return Base::Error{"There is no date '" + std::string(word) + "'", ""};
            take(Token::Date, word.size());
        } else if (IsIn(Digits, first) || first == '.') {
            take(Token::Number, std::min(text.find_first_not_of("0123456789."), text.size()));
            // The suffix is dropped and doesn't make the number a float: 5f is the integer 5, so
            // 5f/2 is 2, while 5.0/2 is 2.5.
            if (!text.empty() && (text.front() == 'f' || text.front() == 'F')) text.remove_prefix(1);
        } else {
            const auto found = std::ranges::find_if(Symbols, [&](auto& s) { return text.starts_with(s.text); });
            if (found == std::end(Symbols)) return Base::Error{"Unrecognized expression: " + std::string(text), ""};
            take(found->token, found->text.size());
        }
    }
    // A minus between an operator or an opening bracket and a number belongs to the number.
    for (std::size_t i = 2; i < parts.size(); ++i) {
        const Token before = parts[i - 2].token;
        if (parts[i].token != Token::Number || parts[i - 1].token != Token::Minus) continue;
        // In a-3 the part before the minus is a variable, so it stays a subtraction. In 2*-3 it is
        // an operator, and the parts become 2, * and -3.
        if (!IsBinary(before) && before != Token::BracketOpen) continue;
        parts[i].text.insert(0, 1, '-');
        parts.erase(parts.begin() + static_cast<std::ptrdiff_t>(i - 1));
        --i;
    }
    return parts;
}

/// Builds a tree from tokens. Stops at the first error.
class Parser {
public:
    explicit Parser(std::vector<Part> parts) : parts(std::move(parts)) {}

    // The first error, as later ones are mere consequences. The tree may be used only if this is
    // empty.
    std::string error;

    Formula::Node ParseAll() {
        auto node = Expression(LoosestPriority);
        // Expression stops at a closing bracket that nobody opened. In a)+(b the totals are
        // balanced, so RemoveBlanks lets it through and it is found here.
        if (next < parts.size()) Fail("Incorrect brackets count");
        return node;
    }

private:
    using Node = Formula::Node;

    bool IsEnd() const { return next == parts.size() || parts[next].token == Token::BracketClose; }
    Node Fail(std::string text) {
        if (error.empty()) error = std::move(text);
        return {};
    }

    // Reads operators up to `maxPriority`, and leaves looser ones to the caller. In 1+2*3, the
    // right side of the plus is read with 2 as the limit and takes in 2*3.
    Node Expression(int maxPriority) {
        Node left = Operand();
        while (error.empty() && !IsEnd()) {
            const Token operation = parts[next].token;
            if (!IsBinary(operation)) return Fail("Binary operations flow error");
            const int priority = PriorityOf(operation);
            if (priority > maxPriority) break;
            ++next;
            // One less than its own priority makes operators of equal priority group from the
            // left: in 8-3-2 the right side of the first minus ends after 3, which gives (8-3)-2 =
            // 3.
            Node right = Expression(priority - 1);
            left = Combine(operation, std::move(left), std::move(right));
        }
        return left;
    }

    Node Operand() {
        if (IsEnd()) return Fail("Can not parse binary operation ''");
        const Part& part = parts[next++];
        if (!IsUnary(part.token)) return Element(part);
        if (IsEnd()) return Fail("Unary operation " + part.text + " has 0 subparts");
        Node operation{part.token};
        // A unary operator takes a single element, so abs(a)+1 adds 1 to the absolute value. A
        // second unary operator isn't an element: !!a is an error, !(!a) works.
        const Node& operand = operation.children.emplace_back(Element(parts[next++]));
        operation.type = Type::Int; // of rounded numbers
        if (part.token == Token::Abs) operation.type = operand.type;
        if (part.token == Token::Not) operation.type = Type::Bool;
        return operation;
    }

    Node Element(const Part& part) {
        switch (part.token) {
        case Token::Variable: return {part.token, Type::Unknown, {}, part.text};
        case Token::True:
        case Token::False: return Constant(Value::Of(part.token == Token::True));
        case Token::String: return Constant(Value::Of(part.text));
        // Both optionals are filled, because Tokenize creates date tokens only from texts that
        // ReadDate could convert.
        case Token::Date: return Constant(Value::Of(**ReadDate(part.text)));
        case Token::Number:
            // Integers are tried first, which keeps all their digits. What doesn't fit falls
            // through to float.
            if (const auto integer = Base::ParseNumber<std::int64_t>(part.text)) return Constant(Value::Of(*integer));
            if (const auto real = Base::ParseNumber<float>(part.text)) return Constant(Value::Of(*real));
            return Fail("Can not parse '" + part.text + "' to numeric");
        case Token::BracketOpen: {
            if (++depth > MaxNesting) return Fail("Too many brackets stand within each other");
            Node inner = Expression(LoosestPriority);
            --depth;
            if (next == parts.size()) return Fail("Incorrect brackets count");
            // Without an error, Expression with the loosest priority ends only at the end of the
            // parts or at a closing bracket, so this skips the bracket.
            ++next;
            return inner;
        }
        default: return Fail("Binary operations flow error");
        }
    }

    // Strings, booleans and dates get the token Number as well. Evaluate returns a node without
    // children as its constant, and doesn't look at the token unless it is Variable.
    static Node Constant(Value value) { return {Token::Number, value.type, value}; }

    static Node Combine(Token operation, Node left, Node right) {
        const auto both = [&](Type type) { return left.type == type && right.type == type; };
        Type type = Type::Int;
        if (PriorityOf(operation) >= PriorityOf(Token::And) || (operation == Token::Multiply && both(Type::Bool)) ||
            (operation == Token::Plus && both(Type::Bool)))
            type = Type::Bool;
        else if (operation == Token::Plus && both(Type::String))
            type = Type::String;
        else if (operation != Token::Multiply && left.type == Type::DateTime && right.type != Type::DateTime)
            type = Type::DateTime;
        else if (left.type == Type::Float || right.type == Type::Float)
            type = Type::Float;
        // For two booleans, times means "and" and plus means "or". With the replaced token,
        // EvaluateBinary needs no cases for this.
        if (type == Type::Bool && operation == Token::Multiply) operation = Token::And;
        if (type == Type::Bool && operation == Token::Plus) operation = Token::Or;
        Node node{operation, type};
        node.children.push_back(std::move(left));
        node.children.push_back(std::move(right));
        return node;
    }

    const std::vector<Part> parts;
    std::size_t next = 0;
    int depth = 0; // of nested brackets
};

} // namespace

Base::Result<Formula> Formula::Parse(std::string_view text, std::vector<std::string>* warnings) {
    // The blank belongs to it, so `return(a);` isn't recognized as the result.
    constexpr std::string_view returning = "return ";
    std::vector<std::string> statements = Split(Base::Trim(text));
    const auto result = std::ranges::find_if(statements, [&](auto& s) { return s.starts_with(returning); });
    if (result == statements.end()) return Base::Error{"Not found expression", ""};
    if (result + 1 != statements.end() && warnings) warnings->push_back("Found lines after result line");
    // From here on the result is the last statement, on which the loop below and IsTrue rely.
    statements.erase(result + 1, statements.end());

    Formula formula;
    for (const std::string& statement : statements) {
        Line line{{}, Type::Bool, nullptr};
        std::string expression;
        if (&statement == &statements.back()) {
            expression = statement.substr(returning.size());
        } else {
            const auto blank = statement.find(' ');
            if (blank == statement.npos) return Base::Error{"Can not parse line: '" + statement + "'", ""};
            const std::string word = statement.substr(0, blank);
            constexpr std::pair<std::string_view, Type> types[] = {{"int", Type::Int},
                                                                   {"float", Type::Float},
                                                                   {"bool", Type::Bool},
                                                                   {"string", Type::String},
                                                                   {"datetime", Type::DateTime}};
            const auto type =
                std::ranges::find_if(types, [&](auto& t) { return Base::EqualIgnoringCase(t.first, word); });
            if (type == std::end(types)) return Base::Error{"Can not parse Type: " + word, ""};
            // The first equals sign after the type is the assignment. In `bool b = a == 1` the
            // expression is therefore a == 1.
            const auto equals = statement.find('=', blank);
            if (equals == statement.npos)
                return Base::Error{"Can not extract result name for line: '" + statement + "'", ""};
            line.type = type->second;
            line.name = Base::Trim(statement.substr(blank, equals - blank));
            expression = statement.substr(equals + 1);
        }
        const auto compact = RemoveBlanks(expression);
        if (!compact) return compact.GetError();
        auto parts = Tokenize(*compact);
        if (!parts) return parts.GetError();
        if (parts->size() > MaxTokens) return Base::Error{"This expression is too long", ""};
        Parser parser(*std::move(parts));
        line.expression = std::make_shared<Node>(parser.ParseAll());
        if (!parser.error.empty()) return Base::Error{parser.error, ""};
        formula.lines.push_back(std::move(line));
    }
    return formula;
}

// --- evaluation

bool Formula::IsTrue(const ConditionInput& input) const {
    // A copy, so that results of statements don't get into the caller's input.
    ConditionInput variables = input;
    for (const Line& line : lines) {
        const Value value = line.expression->Evaluate(variables);
        // The result may have any type and is read as a boolean: 5 and 'a' are true, -5 and '' are
        // false.
        if (&line == &lines.back()) return value.boolean;
        // Stores the result in the declared type, whatever the expression gave: `int x = 2.7`
        // stores 2.
        switch (line.type) {
        case Type::Int: variables.AddItem(line.name, value.integer); break;
        case Type::Float: variables.AddItem(line.name, value.real); break;
        case Type::String: variables.AddItem(line.name, value.text); break;
        case Type::DateTime: variables.AddItem(line.name, value.date); break;
        default: variables.AddItem(line.name, value.boolean);
        }
    }
    // Reached only by a formula without lines, such as the unused one in a Condition of another
    // type.
    return false;
}

Value Formula::Node::Evaluate(const ConditionInput& input) const {
    if (token == Token::Variable) return Value::Of(input.Get(name));
    if (children.empty()) return constant;
    const Value first = children[0].Evaluate(input);
    // Both sides are evaluated even if the first one decides an And or Or. This changes no result,
    // since evaluation has no side effects.
    return children.size() == 1 ? EvaluateUnary(first) : EvaluateBinary(first, children[1].Evaluate(input));
}

Value Formula::Node::EvaluateUnary(const Value& value) const {
    switch (token) {
    case Token::Not: return Value::Of(!value.boolean);
    case Token::Round: return Value::Of(Base::Round<std::int64_t>(value.real));
    case Token::Floor: return Value::Of(Base::Truncate<std::int64_t>(std::floor(value.real)));
    case Token::Ceil: return Value::Of(Base::Truncate<std::int64_t>(std::ceil(value.real)));
    default: // values of the player have a type by now
        // The type is Unknown if the operand is a variable. Then the type of its present value
        // decides.
        if ((type == Type::Unknown ? value.type : type) == Type::Float) return Value::Of(std::abs(value.real));
        // Negated as unsigned, since the smallest integer has no positive counterpart and would
        // overflow. It stays as it is.
        return Value::Of(value.integer < 0 ? static_cast<std::int64_t>(-static_cast<std::uint64_t>(value.integer))
                                           : value.integer);
    }
}

Value Formula::Node::EvaluateBinary(const Value& left, const Value& right) const {
    using Base::TimeSpan;
    // Types known from the text, not those of the values. If the player's v is 1.5, v*2 has no
    // known float and gives 1*2 = 2, while v*2.0 gives 3.
    const Type leftType = children[0].type, rightType = children[1].type;
    const auto both = [&](Type t) { return leftType == t && rightType == t; };
    const bool isReal = leftType == Type::Float || rightType == Type::Float;
    // Integers wrap around.
    const auto a = static_cast<std::uint64_t>(left.integer), b = static_cast<std::uint64_t>(right.integer);
    const auto integer = [](std::uint64_t value) { return Value::Of(static_cast<std::int64_t>(value)); };
    // Texts are compared only if both are known as strings from the formula, but dates and floats
    // are recognized by their values, so these work for variables too. The ordering is partial
    // because of NaN, for which all four comparisons are false.
    const auto order = [&]() -> std::partial_ordering {
        if (both(Type::String)) return left.text <=> right.text;
        if (left.type == Type::DateTime && right.type == Type::DateTime) return left.date <=> right.date;
        if (left.type == Type::Float || right.type == Type::Float) return left.real <=> right.real;
        return left.integer <=> right.integer; // not as floats, which can't hold large integers
    };
    const auto seconds = [](std::int64_t count) { return TimeSpan::FromSeconds(static_cast<double>(count)); };

    switch (token) {
    case Token::Multiply: return isReal ? Value::Of(left.real * right.real) : integer(a * b);
    case Token::Divide:
        // Division by zero gives infinity or NaN for floats, but 0 for integers, where it would
        // otherwise be undefined.
        if (isReal) return Value::Of(left.real / right.real);
        if (right.integer == 0) return integer(0);
        if (right.integer == -1) return integer(-a); // may overflow, which `/` doesn't allow
        return Value::Of(left.integer / right.integer);
    case Token::Mod:
        if (isReal) return Value::Of(std::fmod(left.real, right.real));
        if (right.integer == 0) return integer(a);
        if (right.integer == -1) return integer(0); // `%` doesn't allow it for the smallest integer
        return Value::Of(left.integer % right.integer);
    case Token::Power: return Value::Of(static_cast<float>(std::pow(double(left.real), double(right.real))));
    case Token::Plus:
        if (both(Type::String)) return Value::Of(left.text + right.text);
        if (isReal) return Value::Of(left.real + right.real);
        // Numbers that are added to dates or subtracted from them are seconds: 2025Y1M1D+3600 is
        // one o'clock on that day.
        if (leftType == Type::DateTime) return Value::Of(left.date + seconds(right.integer));
        if (rightType == Type::DateTime) return Value::Of(right.date + seconds(left.integer));
        return integer(a + b);
    case Token::Minus:
        if (isReal) return Value::Of(left.real - right.real);
        if (both(Type::DateTime)) return Value::Of((left.date - right.date).Ticks() / TimeSpan::TicksPerSecond);
        if (leftType == Type::DateTime) return Value::Of(left.date - seconds(right.integer));
        return integer(a - b);
    case Token::Above: return Value::Of(order() > 0);
    case Token::AboveOrEquals: return Value::Of(order() >= 0);
    case Token::Below: return Value::Of(order() < 0);
    case Token::BelowOrEquals: return Value::Of(order() <= 0);
    case Token::Equals:
    case Token::NotEquals: {
        // Compares the texts, which every value has, so a player's value can be tested against a
        // string although its type isn't known from the formula. Hence true equals 'True' but not
        // 1.
        const bool areEqual = both(Type::DateTime) ? left.date == right.date : left.text == right.text;
        return Value::Of(areEqual == (token == Token::Equals));
    }
    case Token::Or: return Value::Of(left.boolean || right.boolean);
    // And, including products of booleans, which Combine has turned into it.
    default: return Value::Of(left.boolean && right.boolean);
    }
}

} // namespace ZephOnline
