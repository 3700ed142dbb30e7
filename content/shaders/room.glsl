// The sun in a room, in the two neighbouring periods of the day; each already has its share in the moment.
#include "tone.glsl"
uniform float bakeBlend;
uniform vec3 sunFrom;
uniform vec3 sunTo;
uniform vec3 toSunFrom;
uniform vec3 toSunTo;
