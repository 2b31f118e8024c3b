// Annotations as part of a page: reports and stamps made from pages show them.
#pragma once

namespace viewer {

void provideFlattenedAnnotations();

}  // namespace viewer
