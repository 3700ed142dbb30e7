// Looks from the eye through each pixel of a picture that is already there, for light in the air before it.
#include "grain.glsl"
in vec2 place;

uniform sampler2D depth;
uniform vec2 drawn;              // how much of its sides is drawn into
uniform vec3 eye;
uniform vec3 cornerRay;          // one metre ahead, in the lower left corner of the picture
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec2 nearAndFar;
uniform vec3 shining;

out vec4 color;

vec3 rayHere()
{
    return cornerRay + rayRight * place.x + rayUp * place.y;
}

// How many rays long the air is before something stands in it.
float airHere()
{
    float stored = texture(depth, place * drawn).r * 2.0 - 1.0;
    return 2.0 * nearAndFar.x * nearAndFar.y / (nearAndFar.y + nearAndFar.x - stored * (nearAndFar.y - nearAndFar.x));
}
