// The model of subtypes that have no class of their own yet: their comments have the properties that all comments have,
// and keep the appearance that they came with. A subtype's own factory takes its place.
#pragma once

void PDGenericAnnotInit();
