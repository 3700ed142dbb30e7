in vec2 place;
uniform sampler2D picture;
uniform vec2 step1;              // one step of the blur, 0 on one axis
out vec4 color;

void main()
{
    vec4 c = texture(picture, place) * 0.22;
    c += (texture(picture, place + step1 * 1.4) + texture(picture, place - step1 * 1.4)) * 0.26;
    c += (texture(picture, place + step1 * 3.4) + texture(picture, place - step1 * 3.4)) * 0.13;
    color = c;
}
