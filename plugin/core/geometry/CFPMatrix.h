// An affine matrix in double precision: (x, y) goes to (a x + c y + h, b x + d y + v).
#pragma once

struct CFPMatrix {
  double a = 1, b = 0, c = 0, d = 1, h = 0, v = 0;

  friend bool operator==(const CFPMatrix&, const CFPMatrix&) = default;
};
