#include "compiler/TableCompiler.h"

#include <cstdio>

/// compile-tables SOURCE OUTPUT
int main(int count, char** arguments) try {
    if (count != 3) throw std::invalid_argument("usage: compile-tables SOURCE OUTPUT");
    compileTables(arguments[1], arguments[2]);
    printf("path:%s\n", arguments[2]);
} catch (const std::exception& error) {
    fprintf(stderr, "%s\n", error.what());
    return 1;
}
