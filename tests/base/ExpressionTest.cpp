#include "base/Expression.h"
#include "base/Json.h"

#include <gtest/gtest.h>

TEST(Expression, HasAValue) {
    EXPECT_EQ(Expression("2*z+1")({3}), 7);
    EXPECT_EQ(Expression("-(a - b) / c * 2")({1, 5, 4}), 2);
    EXPECT_EQ(Expression("1 - 2 - 3e0 + .5")(), -3.5);
    EXPECT_EQ(Expression("\"a,b\"")(), "a,b");
    EXPECT_EQ(Expression("")(), Json());
    EXPECT_EQ(Expression("{1,2},{3,4}").list(), Json::parse("[[1,2],[3,4]]"));
    EXPECT_EQ(Expression("size = 4, name='x', at={1+1,}").list(),
              Json::parse(R"({"size":4,"name":"x","at":[2]})"));
    EXPECT_EQ(Expression("").list(), Json::array());

    for (const char* broken : {"1+", "(1", "{1", "\"a", "q", "1 2", "1,a=2", "\"a\"*2", "]"})
        EXPECT_ANY_THROW(Expression{broken}) << broken;
}
