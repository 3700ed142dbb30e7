// Adds a half-sized picture; its grain is gone after four soft readings.
in vec2 place;
uniform sampler2D picture;
uniform vec2 one;
out vec4 color;

void main()
{
    vec3 sum = texture(picture, place + one * vec2(-1.5, -0.5)).rgb + texture(picture, place + one * vec2(0.5, -1.5)).rgb
        + texture(picture, place + one * vec2(1.5, 0.5)).rgb + texture(picture, place + one * vec2(-0.5, 1.5)).rgb;
    color = vec4(sum * 0.25, 0.0);
}
