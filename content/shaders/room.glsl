// The sun in a room, in the two neighbouring periods of the day; each already has its share in the moment.
uniform float bakeBlend;
uniform vec3 sunFrom;
uniform vec3 sunTo;
uniform vec3 toSunFrom;
uniform vec3 toSunTo;

vec3 tone(vec3 c)
{
    return c / (c + 0.155) * 1.019;
}
