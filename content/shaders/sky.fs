#include "light.glsl"
in vec2 place;

uniform vec3 cornerRay;          // the view ray at the lower left corner, and its steps to the others
uniform vec3 rayRight;
uniform vec3 rayUp;
uniform vec3 zenith;
uniform vec3 middle;
uniform vec3 horizon;

out vec4 color;

void main()
{
    vec3 ray = normalize(cornerRay + rayRight * place.x + rayUp * place.y);
    float h = ray.y;
    vec3 c = mix(mix(horizon, middle, smoothstep(0.0, 0.22, h)), zenith, smoothstep(0.16, 0.75, h));
    color = vec4(tone(c), 0.0);
}
