// Services for stamps: calculated fields, pictures from files, and down-sampling.
#pragma once

namespace viewer {

void provideCalculatedFields();
void providePictureChooser();
void provideDownsampling();

inline void provideForms() {
  provideCalculatedFields();
  providePictureChooser();
  provideDownsampling();
}

}  // namespace viewer
