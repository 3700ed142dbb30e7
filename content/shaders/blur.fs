in vec2 place;
uniform sampler2D picture;
uniform vec2 step1;              // one step of the blur, 0 on one axis
out vec4 color;

void main()
{
    vec3 c = texture(picture, place).rgb * 0.22;
    c += (texture(picture, place + step1 * 1.4).rgb + texture(picture, place - step1 * 1.4).rgb) * 0.26;
    c += (texture(picture, place + step1 * 3.4).rgb + texture(picture, place - step1 * 3.4).rgb) * 0.13;
    color = vec4(c, 1.0);
}
