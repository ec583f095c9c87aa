#pragma once
#include "base/Json.h"

/// What table cells of the codes "t", "v" and "f0" to "f3" hold: numbers, quoted texts, lists and maps in
/// braces, and arithmetic. A row can have it as a member.
class Expression {
public:
    /// Throws when the text is broken.
    explicit Expression(std::string_view text);

    /// The value of a "t" cell, which is the inside of a list: 1,{2,3} or name="a",size=4
    Json list() const;
    /// The value of the others; an empty one has none. One parameter is called z, more are a, b and c.
    Json operator()(std::vector<double> parameters = {}) const;

private:
    std::string mText;
};
