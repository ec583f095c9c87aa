#pragma once
#include "src/tables/Table.h"

/// What a player level asks for.
struct RoleExpRow {
    int ItemLevel = col("ItemLevel");
    int ExpRequired = col("ExpRequired"); ///< to get from this level to the next
    int TotalExp = col("TotalExp");
};

struct MetaTables {
    Table<int, RoleExpRow> RoleExp{"RoleExp"};
};
